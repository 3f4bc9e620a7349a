/*
 * Asks for the name of a class and passes it on when the user confirms. On each render `errorOf`
 * checks the name against the length limit and the other classes; its message stands below the
 * input and also blocks confirming. The button and Enter both end in `onEnterCbk`, but Enter
 * bypasses the button and so has to check `isValid` and remove the layer itself.
 */
import { Input, Modal, type ShowDom } from 'component-kit';
import { isEnter } from 'component-kit/use-typed';
import { type KeyboardEvent, useState } from 'react';
import { getText } from '../../../shared/lang';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import type { ReplyClass } from './replies';

interface ClassName {
  title?: string;
  /** The class to rename; absent for a new one. */
  clsId?: string;
  /** The existing classes, whose names can't be used again. */
  clss?: readonly ReplyClass[];
  defVal?: string;
  onEnterCbk(name: string): void;
}

const LONGEST = 20;
/**
 * Stands for the second entry of `btn`, the confirming one.
 */
const OK = '1';

/**
 * Gives an empty string when there is nothing to tell. A name of 20 passes and one of 21 doesn't,
 * counted in UTF-16 units, so an emoji may take two or more. The class being renamed is left out
 * of the comparison, or it would collide with itself.
 */
function errorOf(name: string, { clss = [], clsId }: ClassName): string {
  if (name.length > LONGEST) {
    return getText('quickReply.nameTooLong', '分组名称不可以超出20个字');
  }
  const isTaken = clss.some(
    ({ classify_id, classify_name }) => classify_id !== clsId && classify_name === name,
  );
  return isTaken && name ? getText('convClass.nameTaken', '分组名不能重复') : '';
}

function NameDialog({ layer, ...props }: ClassName & { layer: ShowDom }) {
  const { title = getText('convClass.add', '添加分组'), defVal = '', onEnterCbk } = props;
  const [name, setName] = useState(defVal);
  const error = errorOf(name, props);
  // An empty or unchanged name shows no error, yet can't be confirmed either.
  const isValid = !error && name.trim() !== '' && name !== defVal;
  const enter = (event: KeyboardEvent): void => {
    // Of an input method, Enter takes the word and not the name.
    if (!isEnter(event)) return;
    event.preventDefault();
    if (!isValid) return;
    onEnterCbk(name);
    layer.remove();
  };
  return (
    <Modal
      visible
      rdom={layer}
      title={title}
      btn={[
        { txt: getText('button.no', '取消') },
        { txt: getText('button.yes', '确定'), type: 'primary', disabled: !isValid },
      ]}
      onClickKey={(key) => {
        if (key === OK) onEnterCbk(name);
      }}
    >
      <label className="cls-name">
        {getText('convClass.name', '分组名称：')}
        <Input
          value={name}
          placeholder={getText('quickReply.nameHint', '请输入分组名称（限制20个字）')}
          aria-invalid={error !== ''}
          onChange={({ target }) => setName(target.value)}
          onKeyDown={enter}
        />
      </label>
      <p className="cls-error" role="alert">
        {error}
      </p>
    </Modal>
  );
}

/** Asks for the name of a class of quick replies. */
export const QuickReplyClassNameModal = (request: ClassName): ShowDom =>
  openDialog((layer) => <NameDialog {...request} layer={layer} />);
