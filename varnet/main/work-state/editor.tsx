/*
 * Renders the form for one state: its text, a switch and a date picker for its end, and the
 * buttons. The form keeps no draft of its own: input goes to model.change, which replaces
 * model.editItem, and the new item comes back as the state prop. Apply calls model.submit, and
 * onDone follows only when that returns true. The end is held as seconds from now, so dates are
 * converted on the way in and out.
 */
import { Button, Input } from 'component-kit';
import { focusAtEnd } from 'component-kit/focus';
import dayjs, { type Dayjs } from 'dayjs';
import { observer } from 'mobx-react';
import { useEffect, useRef } from 'react';
import { getText } from '../../shared/lang';
import { DatePickerInput } from '../../shared/widgets/date-picker';
import { SwitchButton } from '../../shared/widgets/switch-button';
import type { WorkStates } from './model';
import { FOREVER, NONE, ONE_DAY, type WorkState } from './states';

/** Above the dialog. */
const PICKER_LAYER = 8003;
const LONGEST = 50;
/** Sent for an end in the past. 0 would be read as the start value, and -1 as "never". */
const PASSED = -60;

/**
 * Stands in for the empty text of the NONE state, here and in the list. As a function it looks the
 * wording up at each call, not once when the module loads.
 */
export const noneText = (): string => getText('workState.none', '无');

interface EditorProps {
  model: WorkStates;
  state: Partial<WorkState>;
  onDone(): void;
}

/**
 * The editor mounts this under the state's key, so opening another state gives the picker a new
 * start value. NONE can have no end, which turns the switch off and disables it.
 */
const Duration = observer(function Duration({ model, state }: Omit<EditorProps, 'onDone'>) {
  const { expiresIn = ONE_DAY, key } = state;
  const hasEnd = key !== NONE && expiresIn !== FOREVER;
  const setEnd = (end: Dayjs | null) => {
    // A null date changes nothing. An end 90.4 seconds ahead is stored as 90; one 0.3 seconds
    // ahead rounds to 0 and is stored as PASSED, which submit() refuses.
    const left = end && Math.round((end.valueOf() - Date.now()) / 1000);
    if (left !== null) model.change({ expiresIn: left > 0 ? left : PASSED });
  };
  return (
    <>
      <div className="work-switch">
        <span>
          {getText('workState.duration', '设置持续时间')}
          <small>{getText('workState.durationNote', '(关闭该设置则长期有效)')}</small>
        </span>
        <SwitchButton
          title={getText('workState.durationTip', '不设置有效时间则长期有效')}
          checked={hasEnd}
          disabled={key === NONE}
          onChange={(isOn) => model.change({ expiresIn: isOn ? ONE_DAY : FOREVER })}
        />
      </div>
      {hasEnd && (
        <div className="work-end">
          <h3>{getText('workState.until', '持续时间至')}</h3>
          <DatePickerInput
            defaultValue={dayjs().add(expiresIn, 'second')}
            format="YYYY-MM-DD HH:mm"
            placeholder={getText('workState.chooseTime', '选择时间')}
            showTime
            zIndex={PICKER_LAYER}
            onChange={setEnd}
            onOk={setEnd}
          />
        </div>
      )}
    </>
  );
});

/** Where a state is written or chosen, with its end. */
export const Editor = observer(function Editor({ model, state, onDone }: EditorProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  // A state without a key is new and can be written. A listed one brings its own isOwn, and false
  // makes the text read-only.
  const { key, val = '', isOwn = key === undefined } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another state is a new start
  useEffect(() => focusAtEnd(field.current), [key]);
  const submit = async () => {
    // After a refusal the dialog stays open with the draft as it was, and the field gets the focus
    // back.
    if (await model.submit()) onDone();
    else field.current?.focus();
  };
  return (
    <>
      <Input.TextArea
        ref={field}
        rows={3}
        maxLength={LONGEST}
        readOnly={!isOwn}
        value={key === NONE ? noneText() : val}
        placeholder={getText('workState.placeholder', '请输入自定义工作状态内容')}
        aria-label={getText('workState.title', '设置工作状态')}
        onChange={({ target }) => model.change({ val: target.value })}
      />
      <Duration key={key} model={model} state={state} />
      <div className="work-buttons">
        <Button onClick={() => model.edit()}>{getText('button.no', '取消')}</Button>
        <Button type="primary" loading={model.submitting} onClick={() => void submit()}>
          {getText('workState.apply', '应用')}
        </Button>
      </div>
    </>
  );
});
