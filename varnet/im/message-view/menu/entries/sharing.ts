/*
 * These menu entries copy, forward or quote a message, or make an invitation link to it. What the
 * kind offers is the first condition for all but the link, which needs a group and a switch on
 * `window`.
 */
import { getText } from '../../../../shared/lang';
import { kinds } from '../../../../shared/messages';
import { bus } from '../../../../shared/page';
import { forwardMessage } from '../../../pickers';
import { copy } from '../copy';
import { showInvitation } from '../invitation';
import type { Entry } from '../subject';

declare global {
  interface Window {
    /** Groups offer links that lead to one of their messages. Set it in the browser's console. */
    _wvq_show_share_btn?: unknown;
  }
}

// `??=` keeps a value that was set before this module loaded.
window._wvq_show_share_btn ??= false;

export const sharing: readonly Entry[] = [
  {
    key: 'copy',
    // A picture message can be copied once its file is known, other kinds need no file.
    isOffered: ({ kind, type, file }) =>
      kind.offers.includes('copy') && (type !== kinds.image.type || file),
    run: copy,
  },
  {
    key: 'forward',
    isOffered: ({ kind }) => kind.offers.includes('forward'),
    run: ({ data }) => forwardMessage({ messages: [data.msg] }),
  },
  {
    key: 'inviteUrl',
    // The switch is read whenever a menu is built, so a change shows at the next opening.
    isOffered: ({ isGroup }) => isGroup && window._wvq_show_share_btn,
    title: () => getText('messageMenu.inviteUrl', '邀请…'),
    run: ({ session, data }) => showInvitation(session, data.serverId ?? ''),
  },
  {
    key: 'quote',
    isOffered: ({ kind, isInEdit }) => kind.offers.includes('quote') && !isInEdit,
    run: ({ data, session }) =>
      bus()?.emit('msgQuote', { messageData: data, sessionData: session }),
  },
];
