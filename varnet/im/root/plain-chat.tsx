import type { SessionRecord } from '../../shared/types';
import { MessageList } from '../message-view';

/** The messages alone, until the chat window with its head and its editor is there. */
export function PlainChat({ sesData }: { sesData: SessionRecord }) {
  return <MessageList key={sesData.id} sessionData={sesData} />;
}
