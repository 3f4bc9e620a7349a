/*
 * Shows the area under the messages of the open conversation: the tools, the box to write in and
 * the panel of waiting files, or a bar for ticked messages instead. Files from the tools and the
 * box pass through sendFiles, which first tries to put them into the message as pictures and
 * otherwise offers them to the conversation's FilesToSend. Dropped files come in through useDrops,
 * which gets the same offer function. The waiting files live outside the component, so they
 * survive a change of conversation.
 */
import './footer.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type CSSProperties, useCallback, useRef, useState } from 'react';
import { local } from '../../../shared/page/storage';
import { resizeBar } from '../../../shared/widgets/resize-bar';
import { store } from '../../store';
import { type IntakeItem, insertImgs2MsgIpt, isFileCountErr } from '../files';
import { SendFilesPanel } from '../files/panel';
import { filesOf } from '../files/waiting';
import { keepCaret } from '../keep-caret';
import { MultiSelectBar } from '../multi-select';
import { SendBox } from '../send-box';
import { footerHeight, MIN_HEIGHT, maxHeight, storeHeight } from './height';
import { footerTools } from './tools';
import { useDrops } from './use-drops';

const AT_ONCE = 'hideFileModal';

/** Whether chosen files are sent without a dialog. */
function useAtOnce(): [boolean, () => void] {
  // Only a stored true counts; with nothing stored the dialog is shown.
  const [isOn, setOn] = useState(() => local.get(AT_ONCE) === true);
  const flip = () => {
    setOn(!isOn);
    local.set(AT_ONCE, !isOn);
  };
  return [isOn, flip];
}

const Composer = observer(function Composer({ sessionId }: { sessionId: string }) {
  const box = useRef<HTMLElement>(null);
  // The initializer runs once per mount. That suffices because ChatFooter gives each conversation
  // its own key, so sessionId can't change within one Composer.
  const [files] = useState(() => filesOf(sessionId));
  const [height, setHeight] = useState(footerHeight);
  const [atOnce, flipAtOnce] = useAtOnce();

  // Adding already starts the preparation, and send waits for that same run, so nothing is read or
  // packed twice.
  const offer = (items: readonly IntakeItem[]): void => {
    files.add(items);
    if (atOnce) void files.send();
  };
  const sendFiles = async (items: readonly IntakeItem[]): Promise<void> => {
    // The limit counts the files already waiting too: with 3 there and 4 chosen, 7 are checked.
    if (items.length === 0 || isFileCountErr(files.items.length + items.length)) return;
    // False unless all items are pictures, so a picture chosen along with a document waits beside
    // it and isn't split off into the message.
    if (!(await insertImgs2MsgIpt(items, false, sessionId))) offer(items);
  };
  // The count is passed as a function, so that whoever asks gets the current number and not that
  // of an earlier render.
  const isOver = useDrops(box, { countWaiting: () => files.items.length, offer });
  const close = useCallback(() => {
    files.close();
    window._msgInputCom?.focus();
  }, [files]);

  // Made anew with each render, so max follows the window as of then: an inner height of 800
  // allows 800 - 118 = 682 pixels.
  const resize = {
    dir: 1,
    area: 0,
    min: MIN_HEIGHT,
    max: maxHeight(),
    // The state changes this footer now; the stored value is what footerHeight starts from at the
    // next mount.
    onChanged: (size: number) => {
      setHeight(size);
      storeHeight(size);
    },
  };
  return (
    <footer
      ref={box}
      className={classNames('im-footer', isOver && 'drop-enter')}
      style={{ height } as CSSProperties}
      onPointerMove={(event) => resizeBar.hoverResizeBar(event, resize)}
      onPointerLeave={() => resizeBar.leaveResizeBar()}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only holds the tools */}
      <div className="footer-tools" onMouseDown={keepCaret}>
        {footerTools.map(({ id, isShown, Tool }) =>
          isShown?.() === false ? null : (
            <Tool key={id} sendFiles={sendFiles} atOnce={atOnce} flipAtOnce={flipAtOnce} />
          ),
        )}
      </div>
      <SendBox sessionId={sessionId} hasSendFile={files.items.length > 0} sendFiles={sendFiles} />
      <SendFilesPanel
        files={files}
        hideFileModal={atOnce}
        setHideFileModal={flipAtOnce}
        onClose={close}
      />
    </footer>
  );
});

/** Where the user writes to the person or the group of the open conversation. */
export const ChatFooter = observer(function ChatFooter() {
  const { current: id, sessionInfo } = store.state.session;
  if (id === null || !sessionInfo.has(id)) return null;
  // The record changes with each message, and only ticked ones need it.
  const session = store.state.message.multiMsgIds.has(id) && sessionInfo.get(id);
  // The key makes React build a new Composer for another conversation; without it the files and
  // the height of the former one would stay in its state.
  return session ? <MultiSelectBar session={session} /> : <Composer key={id} sessionId={id} />;
});
