import { useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { wait } from '../../../shared/answers/wait';
import { store } from '../../store';
import { editedAt } from '../../store/messages/records';
import { begin } from './begun';
import type { Saving } from './submit';

/** Most edits are saved by then, and nobody has to wait longer. */
const COVERED_MS = 1000;

/** Whether the message was changed elsewhere meanwhile. The user then has to look at it before he decides. */
function isOvertaken(id = ''): boolean {
  const { edits, messageInfo } = store.state.message;
  const edit = edits.get(id);
  return edit !== undefined && !edit.replaces.includes(editedAt(messageInfo.get(id)?.msg));
}

/**
 * Covers the send box while an edit is being saved, until the user writes on. As long as it does, Enter sends nothing,
 * and refused words come back. Later they stay with their message.
 */
export function useCover() {
  const [isCovered, setCovered] = useState(false);
  const latest = useLatest();

  function end(): void {
    latest.stop();
    setCovered(false);
  }

  async function cover({ value, isSaved }: Saving): Promise<void> {
    const counts = latest.start();
    setCovered(true);
    const isRefused = (await Promise.race([isSaved, wait(COVERED_MS)])) === false;
    if (!counts()) return;
    end();
    const editor = window._msgInputCom;
    // An input method may be at work, and the user may type elsewhere.
    const isWaiting = editor?.hasFocus() && !editor.inputting;
    if (!isRefused || !isWaiting || isOvertaken(value.modifyInfo?.id)) return;
    begin(({ insertRichValue }) => insertRichValue(value));
  }

  return { isCovered, cover, end };
}
