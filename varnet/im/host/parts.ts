import type { HostResult } from '../../../host/channel';
import type { Rec } from '../../shared/read';
import type { MessageBody } from '../../shared/types';
import type { PreviewRequest } from '../message-view/preview/pictures';
import type { OpenResult, SessionRequest } from '../opener';

export interface ForwardRequest {
  title?: string;
  messages: Pick<MessageBody, 'r' | 'dt' | 'client_dt'>[];
  /** True when the messages went to at least one conversation. */
  onCallback?(isSent: boolean): void;
}

export interface PickerRequest extends Rec {
  onCallback(result: Rec & { buttonType: string }): void;
}

/**
 * What the messaging module's parts do for requests of the host. What isn't there yet is left out, and
 * the host is told that the page doesn't know such a request.
 */
export interface MessagingParts {
  openOrCreateSession?(request: SessionRequest): Promise<OpenResult | undefined>;
  forwardMessage?(request: ForwardRequest): void;
  chooseAny?(request: PickerRequest): void;
  openPictures?(request: PreviewRequest): void;
}

/** Text recognition has its lines in a field of its own. */
export type PageAnswer = HostResult & { datas?: unknown };
/** Answers a request of the host; a few answer nothing. */
export type PageAction = (data?: unknown) => PageAnswer | undefined | Promise<PageAnswer>;
export type PageActions = Record<string, PageAction>;
