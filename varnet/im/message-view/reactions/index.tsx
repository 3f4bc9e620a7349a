/*
 * Draws the emoji answers to a message: a bar inside the bubble with an item for each emoji, and a
 * button for beginning one. Both show nothing unless canReact agrees, and both open the picker
 * through usePicker. A picked emoji and a click on an existing one end in react, which sends the
 * answer and changes nothing locally. The bar is read from message.data.msg by reactionsTo, so it
 * changes only once the message itself has.
 */
import './reactions.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { Fragment, type MouseEvent, useEffect, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import { comma } from '../../../shared/lang/punctuation';
import { isOpenEmojiReply } from '../../../shared/messages';
import { bus, mainState } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { store } from '../../store';
import type { BubbleProps } from '../item';
import { openPicker } from './picker';
import { type ReactionShown, react, reactionsTo } from './react';

/**
 * Typed as unknown so that includes can be asked about whatever type a session has, even undefined
 * where there is no session; that gives false.
 */
const REACTING: readonly unknown[] = [
  ondrel.CONVERSATION_TYPE_SINGLE,
  ondrel.CONVERSATION_TYPE_GROUP,
];
/** The rest of the people is in the tooltip. */
const MOST_NAMES = 50;
/**
 * Counts kinds of emoji, not people: the 101st kind isn't drawn.
 */
const MOST_REACTIONS = 100;

/** Only what has reached the others can be answered, and only where people talk. */
export function canReact({ data, sessionData, isCollection }: BubbleProps): boolean {
  const { uploadLoading, sendLoading, uploadError, sendError } = data;
  const isHere = uploadLoading || sendLoading || uploadError || sendError;
  return !isCollection && !isHere && REACTING.includes(sessionData?.type) && isOpenEmojiReply();
}

/**
 * Asked for at each drawing, not once when the module loads, so the title follows what getText
 * returns at that time.
 */
const title = () => getText('messagePage.reactions.title', '表情回复');

/** Opens the emoji; says while they are open. */
function usePicker(message: BubbleProps) {
  const [isOpen, setOpen] = useState(false);
  // The menu may report its closing after the message has been unmounted; this keeps setOpen from
  // being called then.
  const isGone = useRef(false);
  useEffect(() => {
    // React's Strict Mode runs the cleanup and then the effect again on the same ref. Without this
    // line the flag would stay true and isOpen would never go back to false.
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);
  const open = (event: MouseEvent) => {
    setOpen(true);
    openPicker(
      event,
      (name) => react(message, name),
      () => {
        if (!isGone.current) setOpen(false);
      },
    );
  };
  return { isOpen, open };
}

function Names({ people }: Pick<ReactionShown, 'people'>) {
  const open = (event: MouseEvent, uid?: string) => {
    // Keeps the click from also reaching the handlers of the elements around the name.
    event.stopPropagation();
    bus()?.emit(main.personalInfo, { uid });
  };
  // The comma stands before each name but the first, so a list cut at MOST_NAMES doesn't end in
  // one. The index serves as key where a person has no uid.
  return people.slice(0, MOST_NAMES).map(({ uid, name }, index) => (
    <Fragment key={uid ?? index}>
      {index > 0 && comma()}
      <button
        type="button"
        tabIndex={-1}
        title={getText('messagePage.reactions.person', '查看$0的资料', [name])}
        onClick={(event) => open(event, uid)}
      >
        {name}
      </button>
    </Fragment>
  ));
}

interface ItemProps {
  reaction: ReactionShown;
  message: BubbleProps;
}

const ReactionItem = observer(function ReactionItem({ reaction, message }: ItemProps) {
  const { name, people, isOwn } = reaction;
  const url = store.state.emo.emoInfo[name]?.url;
  // Chooses between number and names: for three people the item shows either 3 or three buttons,
  // and the tooltip names them in both cases.
  const isCounted = mainState()?.mainInfo.emojiReplyShowNum;
  const toggle = (event: MouseEvent) => {
    event.stopPropagation();
    // The same call adds and takes back: react looks up whether the user is already among the
    // people.
    react(message, name);
  };
  return (
    <span className={classNames('emoji-reply-item', isOwn && 'inc-me')}>
      <button type="button" title={name} aria-pressed={isOwn} onClick={toggle}>
        {url ? <img src={url} alt={`[${name}]`} /> : `[${name}]`}
      </button>
      <span className="one-line" title={people.map((one) => one.name).join(comma())}>
        {isCounted ? people.length : <Names people={people} />}
      </span>
    </span>
  );
});

/** How others have answered a message without a word. Stands in its bubble. */
export const EmojiReplyBar = observer(function EmojiReplyBar(message: BubbleProps) {
  // Must stay above the early return, since React needs the same hooks in the same order at each
  // render.
  const { isOpen, open } = usePicker(message);
  const reactions = reactionsTo(message.data.msg);
  if (reactions.length === 0 || !canReact(message)) return null;
  return (
    <div className="emoji-reply">
      {reactions.slice(0, MOST_REACTIONS).map((reaction) => (
        <ReactionItem key={reaction.name} reaction={reaction} message={message} />
      ))}
      <button
        type="button"
        className={classNames('emoji-reply-item add-emoji-reply', isOpen && 'emo-holdon')}
        title={title()}
        onClick={open}
      >
        <SvgIcon type="iconemoji_plus" />
      </button>
    </div>
  );
});

/** Stands beside the bubble, and is seen while the pointer is on the message. */
export const EmojiReplyButton = observer(function EmojiReplyButton(message: BubbleProps) {
  const { isOpen, open } = usePicker(message);
  if (!canReact(message)) return null;
  return (
    <ToolButton
      icon="iconbiaoqing"
      // With one stop for each message nobody would reach the editor.
      tabIndex={-1}
      className={classNames('emoji-reply-btn', isOpen && 'emo-holdon')}
      title={title()}
      onClick={open}
    />
  );
});
