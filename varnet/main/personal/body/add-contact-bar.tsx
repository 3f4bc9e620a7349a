/*
 * Leads through a contact request in one bar: a button, the form with a greeting, and a closing
 * note that the request was sent or the contact added. AddContactBar holds the current view and
 * the text; Form sends the request and passes its answer up, which decides the next view.
 * Cancelling or a refusal leads back to the button, and only the closing notes call `onClose`.
 */
import { Button, Input } from 'component-kit';
import { focusAtEnd } from 'component-kit/focus';
import { useState } from 'react';
import { isResSuccess } from '../../../shared/answers/answer';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { loginText } from '../../../shared/page';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import { WAITS } from '../../store/cloud';

/**
 * Passed to useState as a function, so the name and department are read once, when the bar is
 * mounted, and later renders don't touch the user's text.
 */
const greeting = (): string =>
  getText('infoCard.addFriends.text2', '你好，我是 {text}, 来自 {text1}', {
    text: loginText('name'),
    text1: loginText('deptName'),
  });

interface FormProps {
  uid: string;
  value: string;
  onChange(value: string): void;
  onCancel(): void;
  onAnswer(answer: unknown): void;
}

function Form({ uid, value, onChange, onCancel, onAnswer }: FormProps) {
  const [loading, setLoading] = useState(false);
  const latest = useLatest();
  const onSend = (): void => {
    // Never set back here, because each answer makes the parent show another view, and the form
    // starts afresh when it is opened again.
    setLoading(true);
    void latest.use(store.action.cloud.addCloudPeople({ uid, text: value }), onAnswer);
  };
  const label = getText('infoCard.addFriends.text1', '你需要发送验证申请，等待对方通过：');
  return (
    <>
      <p>{label}</p>
      <Input.TextArea
        ref={focusAtEnd}
        rows={3}
        value={value}
        aria-label={label}
        onChange={({ target }) => onChange(target.value)}
      />
      <div>
        <Button onClick={onCancel}>{getText('button.no', '取消')}</Button>
        <Button type="primary" loading={loading} disabled={!value || loading} onClick={onSend}>
          {getText('button.send', '发送')}
        </Button>
      </div>
    </>
  );
}

function Done({ text, onClose }: { text: string; onClose(): void }) {
  return (
    <>
      <p className="done" role="status">
        <SvgIcon type="icon_succeed" />
        {text}
      </p>
      <Button onClick={onClose}>{getText('button.ok', '确认')}</Button>
    </>
  );
}

interface AddContactBarProps {
  /**
   * The person who is asked, not the user.
   */
  uid: string;
  /** Shows the form at once, without the button that opens it. */
  isAdd: boolean;
  onClose(): void;
}

/** Asks somebody of another organisation to become a contact. */
export function AddContactBar({ uid, isAdd, onClose }: AddContactBarProps) {
  // `isAdd` counts only for the first render. Cancelling shows the button even when the bar began
  // with the form.
  const [view, setView] = useState<'button' | 'form' | 'waits' | 'added'>(
    isAdd ? 'form' : 'button',
  );
  // Kept here, so that after a refusal the form still has what the user wrote.
  const [value, setValue] = useState(greeting);
  // `addCloudPeople` has already told why a request failed.
  const take = (answer: unknown): void => {
    // Three outcomes: WAITS means that the other side still has to agree, a plain success that the
    // contact is there already, and anything else is a refusal.
    if (isResSuccess(answer, WAITS)) setView('waits');
    else setView(isResSuccess(answer) ? 'added' : 'button');
  };
  // Functions, so that only the current view is built. They are called below and not used as
  // components: being new at each render, they would count as new component types, and React would
  // mount the form again with each letter, losing its focus and loading state.
  const views = {
    form: () => (
      <Form
        uid={uid}
        value={value}
        onChange={setValue}
        onCancel={() => setView('button')}
        onAnswer={take}
      />
    ),
    waits: () => (
      <Done text={getText('infoCard.addFriends.text3', '已发送验证请求')} onClose={onClose} />
    ),
    added: () => (
      <Done text={getText('infoCard.addFriends.text4', '已成功添加对方为好友')} onClose={onClose} />
    ),
    button: () => (
      <Button type="primary" onClick={() => setView('form')}>
        {getText('infoCard.addFriends.add', '加为联系人')}
      </Button>
    ),
  };
  return <div className="add-contact-bar">{views[view]()}</div>;
}
