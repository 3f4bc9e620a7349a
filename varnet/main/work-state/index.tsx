/*
 * Opens the work state dialog and decides what it shows. Dialog creates one WorkStates model,
 * which the list, the editor and the sync switches share: they call its methods and, as observers,
 * redraw when it changes. The model loads when the dialog mounts and is closed when it unmounts. A
 * successful submit removes the dialog.
 */
import { Loading } from 'component-kit';
import { observer } from 'mobx-react';
import { type CSSProperties, useEffect, useState } from 'react';
import { getText } from '../../shared/lang';
import { ofLogin } from '../../shared/widgets/dialogs/own-layer';
import { SwitchButton } from '../../shared/widgets/switch-button';
import { Editor } from './editor';
import { StateList } from './list';
import { WorkStates } from './model';
import './work-state.css';
import { RetryLink } from '../../shared/widgets/retry-link';

const LAYER = 8002;
/**
 * Above LAYER, as the question opens while the dialog is still shown.
 */
const QUESTION_LAYER = 8003;

interface WorkStateOptions {
  /** Hears the text of the state that became the current one or was changed. */
  onUpdate?: (text: string) => void;
  /** Of the question before a state is deleted. */
  zIndex?: CSSProperties['zIndex'];
}

/**
 * A click doesn't move the switch by itself: isOn comes from the controls that switchAutoSync
 * loads again after the server has answered.
 */
const AutoSyncs = observer(function AutoSyncs({ model }: { model: WorkStates }) {
  const { autoSyncCrtls: controls } = model;
  return (
    <>
      <h3>{getText('workState.autoTitle', '工作状态自动同步设置：')}</h3>
      {controls.map((control) => (
        // biome-ignore lint/a11y/noLabelWithoutControl: the switch is a button within
        <label key={control.key} className="work-sync">
          <SwitchButton
            checked={control.isOn}
            onChange={(isOn) => void model.switchAutoSync(control, isOn)}
          />
          <span>
            {control.name || '-'}
            {control.desc && <small>{control.desc}</small>}
          </span>
        </label>
      ))}
      {controls.length === 0 && (
        <p>{getText('workState.noAuto', '暂时没有可用的自动同步设置项')}</p>
      )}
    </>
  );
});

interface DialogProps extends WorkStateOptions {
  close(): void;
}

const Dialog = observer(function Dialog({ onUpdate, zIndex, close }: DialogProps) {
  // Kept as state, so the model and what it has loaded outlive later renders. It goes on using the
  // onUpdate of the first render.
  const [model] = useState(() => new WorkStates((text) => onUpdate?.(text)));
  useEffect(() => {
    void model.load();
    return () => model.close();
  }, [model]);
  // listLoading falls with the first answer and isn't raised again, so a retry leaves the error in
  // view until the next answer replaces it.
  if (model.listLoading) return <Loading />;
  if (model.error) {
    return (
      <p className="panel-failed" role="alert">
        {model.error}
        <RetryLink onClick={() => void model.load()} />
      </p>
    );
  }
  // The sync settings go before an open item: openAutoSync() leaves editItem in place, so both can
  // be set at once.
  const { editItem, showAutoSync } = model;
  const hint = '设置工作状态方便同事及时了解您当前的一个状态，沟通更高效';
  return (
    <>
      <StateList model={model} zIndex={zIndex ?? QUESTION_LAYER} />
      <div className="work-editor">
        {showAutoSync && <AutoSyncs model={model} />}
        {!showAutoSync && editItem && <Editor model={model} state={editItem} onDone={close} />}
        {!showAutoSync && !editItem && (
          <p className="work-hint">{getText('workState.hint', hint)}</p>
        )}
      </div>
    </>
  );
});

/** Lets the user choose what colleagues read beside his name. */
export function showWorkState(options: WorkStateOptions = {}): void {
  // The content refers to dialog before show() has returned. That works because close runs only
  // later, after a submit.
  const dialog = ofLogin.show({
    title: getText('workState.title', '设置工作状态'),
    className: 'work-state',
    content: <Dialog {...options} close={() => void dialog.remove()} />,
    btn: null,
    maskClosable: false,
    maskProps: { style: { zIndex: LAYER } },
  });
}

/**
 * Takes no arguments, so nothing a caller passes, such as a click event, is read as options.
 */
export const setWorkState = (): void => showWorkState();
