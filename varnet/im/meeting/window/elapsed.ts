/*
 * Words the state of the meeting: the running time joined by colons once it is above zero, before
 * that a waiting text with loading dots.
 */
import { getText } from '../../../shared/lang';
import { cumulationTimer } from '../../send';
import { store } from '../../store';
import { getCurrUid } from '../../store/meetings/talk';

const WAITING = '呼叫中 || 连接中';

interface Elapsed {
  text: string;
  className?: 'dots-loading';
}

/** How long the meeting runs, or what it waits for. */
export function elapsed(): Elapsed {
  const { durationSeconds, creatorInfo } = store.state.conference;
  if (durationSeconds > 0) {
    return { text: Object.values(cumulationTimer(durationSeconds)).join(':') };
  }
  // The creator gets another waiting text than those he calls.
  const status = creatorInfo?.uid === getCurrUid() ? '101' : '1';
  return { text: getText(`conference.status.${status}`, WAITING), className: 'dots-loading' };
}
