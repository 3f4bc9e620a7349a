import { createContext, use, useEffect, useRef } from 'react';
import type { MessageBody, MessageRecord, SessionRecord } from '../../shared/types';

/**
 * What a message is drawn from: its stored record in the open conversation, or what a view that only
 * shows messages has made of a body.
 */
export interface MessageData extends Readonly<Omit<MessageRecord, 'type'>> {
  readonly msg: MessageBody;
  readonly type?: string;
  /** What the user has changed of it, and the server hasn't. */
  readonly change?: 'editing' | 'refused' | 'recalling';
  /** The message as others have it, where the user's new words are shown. */
  readonly original?: MessageData;
  /** The time stands above it. */
  readonly showTime?: boolean;
  /** What it shows of files is loaded once the message has come into view. */
  readonly hasLazyLoad?: 1;
  /** The view that shows the message, if it isn't the open conversation. */
  readonly isCombine?: boolean;
  readonly isCollectionMsg?: boolean;
  readonly isChatRecord?: boolean;
}

/**
 * The message's conversation: only the fields that never change. Its record changes with each
 * message, which would redraw all others; who needs more looks it up.
 */
export type MessageConversation = Readonly<Pick<SessionRecord, 'id' | 'type'>>;

export interface MessageItemProps {
  data: MessageData;
  /** Absent where nobody knows the conversation. */
  sessionData?: MessageConversation;
  /** Only to be read: without status, reactions, marks, menu, choosing and folding. */
  isCollection?: boolean;
  /** Found out where it isn't given. */
  isSelf?: boolean;
  /** Among the marked messages of a conversation. */
  isPin?: boolean;
  /** Words to highlight. */
  keyword?: string[];
}

/** What the bubble of every kind is handed. */
export interface BubbleProps extends MessageItemProps {
  isSelf: boolean;
}

/** A drawn message, for the list that it stands in. */
export interface MessageItemHandle {
  /** Its outer element, ".im-content-list-item". */
  readonly $dom: HTMLElement | null;
  /** Loads what the bubble has left for later. Called each time that the message is seen to be in view. */
  lazyLoad(): void;
}

/** The handle of a drawn message. Its frame sets the element, its bubble adds what to load. */
export class MessageItemParts implements MessageItemHandle {
  $dom: HTMLElement | null = null;
  readonly #loads = new Set<() => void>();
  readonly #isLate: boolean;

  constructor(isLate: boolean) {
    this.#isLate = isLate;
  }

  readonly setElement = (element: HTMLElement | null): void => {
    this.$dom = element;
  };

  lazyLoad(): void {
    for (const load of this.#loads) load();
  }

  /** Adds a function to call when the message is in view. Answers how to remove it. */
  join(load: () => void): () => void {
    this.#loads.add(load);
    if (!this.#isLate) load();
    return () => {
      this.#loads.delete(load);
    };
  }
}

export const MessageItemContext = createContext<MessageItemParts | null>(null);

/**
 * For bubbles with pictures or files: `load` runs when the message comes into view, or at once where
 * nothing waits for that. It is called again and again, and has to know what is loaded or on its way.
 */
export function useLazyLoad(load: () => void): void {
  const item = use(MessageItemContext);
  const newest = useRef(load);
  useEffect(() => {
    newest.current = load;
  });
  useEffect(() => item?.join(() => newest.current()), [item]);
}
