import { createContext, use, useEffect, useRef } from 'react';
import type { MessageBody, MessageRecord, SessionRecord } from '../../shared/types';

/**
 * What a message is drawn from: its stored record in the open conversation, or what a view that only
 * shows messages has made of a body.
 */
export interface MessageData extends Readonly<Omit<MessageRecord, 'type'>> {
  readonly msg: MessageBody;
  readonly type?: string;
  /** The time stands above it. */
  readonly showTime?: boolean;
  /** What it shows of files is loaded once the message has come into view. */
  readonly hasLazyLoad?: 1;
  /** Where else than in the open conversation it is shown. */
  readonly isCombine?: boolean;
  readonly isCollectionMsg?: boolean;
  readonly isChatRecord?: boolean;
}

/**
 * The conversation that a message stands in. Its record changes with each message, and nobody wants to
 * draw all others again for that: who needs more of it looks it up.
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

/** One for each message on the screen: its frame tells its element, its bubble what is to be loaded. */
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

  /** Answers how to leave again. */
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
