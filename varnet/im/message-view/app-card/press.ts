/*
 * Takes a button press from check to answer. Business buttons go their own way at once; for the
 * others the fields are checked, the user is asked to confirm if the button wants it, the request
 * is built and sent, and the answer is told. Only when the app has taken it does the form learn
 * which fields were sent. pressing keeps a lock for the form it was made for, so it should be
 * called once per form, not once per press.
 */
import { omit } from 'lodash-es';
import ondrel from 'ondrel';
import { codeOf, isLost } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { loginText } from '../../../shared/page';
import { type Rec, record, table, text } from '../../../shared/values/read';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { requestTip } from '../../../shared/widgets/request-tip';
import { store } from '../../store';
import type { BubbleProps } from '../item';
import { isBusiness, runBusiness } from './business';
import { type CardField, enteredIn, isOn, kindOf } from './card-fields';
import type { CardForm } from './card-form';
import { findFailure } from './check';
import { rulesOf } from './field-kinds';

type CardMessage = Pick<BubbleProps, 'data' | 'sessionData'>;

/**
 * Other conversation types are missing here on purpose of the lookup: requestOf sends them as
 * 'app'.
 */
const KINDS = table({
  [ondrel.CONVERSATION_TYPE_SINGLE]: 'single',
  [ondrel.CONVERSATION_TYPE_GROUP]: 'group',
});

/** A field as the app gets it. Options that weren't chosen are sent with that information. */
function fieldToSend(field: CardField): Rec {
  const { main, input } = field;
  // A field without any input is sent without one, not with an empty record.
  if (!main.input) return omit(main, 'details');
  // An option of kind radio that isn't on goes out with radio: false, so the app can tell it from
  // one that says nothing.
  const isUnchosen = rulesOf(field).isChoice && !isOn(enteredIn(field));
  const unchosen = isUnchosen ? { [kindOf(field)]: false } : {};
  return { ...omit(main, 'details'), input: { ...omit(input, 'error'), ...unchosen } };
}

function requestOf(button: Rec, { attachment, fields }: CardForm, message: CardMessage): Rec {
  const { data, sessionData } = message;
  const { uid, cid, n: name, account, appid } = data.msg.u ?? {};
  return {
    msgid: data.serverId ?? '',
    user: {
      uid: loginText('uid'),
      cid: loginText('cid'),
      name: loginText('name'),
      account: loginText('account'),
    },
    sender: { uid, cid, name, account },
    conversation: {
      type: KINDS[sessionData?.type ?? ''] ?? 'app',
      targeted: sessionData?.id ?? '',
    },
    appid,
    id: attachment.id,
    value: attachment.value,
    fields: fields.map(fieldToSend),
    action: [{ ...button, type: '' }],
  };
}

const tell = (errMsg: string, errStatus: 'error' | 'success' = 'error'): void =>
  requestTip.show({ errMsg, errStatus });

async function isConfirmed({ confirm }: Rec): Promise<boolean> {
  if (!confirm) return true;
  const { title, content, ok, cancel } = record(confirm);
  const answer = await confirmDialog({
    title: text(title) || undefined,
    content: text(content) || undefined,
    btn: [
      { txt: text(cancel) || getText('button.no', '取消') },
      { txt: text(ok) || getText('button.yes', '确定'), type: 'primary' },
    ],
  });
  // Any other answer, such as a cancelled dialog, means no.
  return answer === 'enter';
}

/** Tells what became of it; answers whether the app has taken what was sent. */
function isTaken(answer: Rec): boolean {
  const { result_msg, result_type } = record(answer.datas);
  const told = text(result_msg);
  // A text from the app settles the matter alone; the answer's code isn't looked at then.
  if (told) {
    // Number(null) is 0, so the number alone would let a null type pass for success. Both 0 and
    // '0' count as fine.
    const isFine = text(result_type) !== undefined && Number(result_type) === 0;
    tell(told, isFine ? 'success' : 'error');
    return isFine;
  }
  if (codeOf(answer) === 0) return true;
  // Nobody can look up what the app has made of it, and pressing twice may order twice.
  const noAnswer = '应用没有答复，提交可能已生效，请确认后再重试';
  if (isLost(answer)) tell(getText('messageApp.error.noAnswer', noAnswer));
  else tell(getText('messageApp.error.sendError', '提交失败，请重试'));
  return false;
}

async function send(button: Rec, form: CardForm, message: CardMessage): Promise<void> {
  // Checked before the user is asked, so that he doesn't confirm something that can't be sent.
  const failure = await findFailure(form.fields);
  if (failure) {
    form.fail(failure.field);
    return tell(failure.errMsg);
  }
  if (!(await isConfirmed(button))) return;
  form.setSending(true);
  // Kept from before the wait, as the form may have changed by the time the answer comes. take
  // must get what was sent, not what is there by then.
  const { fields, mark } = form;
  const request = requestOf(button, form, message);
  // Sending ends even if the request fails. A rejection then goes on to the caller, and isTaken
  // doesn't run.
  const answer = await store.action.message
    .mesageButton({ message: request })
    .finally(() => form.setSending(false));
  if (isTaken(answer)) form.take(fields, mark);
}

/** Presses the buttons of a card, one at a time. */
export function pressing(form: CardForm) {
  let isPressed = false;
  return async (button: Rec, message: CardMessage): Promise<void> => {
    if (isPressed) return;
    // Doesn't set the lock, but is held back while another button's press is under way.
    if (isBusiness(button)) return runBusiness(button);
    // Set before the first wait, so it also covers the check and the confirmation, when setSending
    // hasn't been called yet.
    isPressed = true;
    await send(button, form, message).finally(() => {
      isPressed = false;
    });
  };
}
