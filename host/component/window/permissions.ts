import { BrowserWindow, dialog, type Session, session } from 'electron';
import type { MainLogic } from '../../main-logic';
import type { Page } from '../../types';
import { isOurAddress } from '../bridge/trust';
import { parseUrl } from '../util/address';

type RequestHandler = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>;
type Permission = Parameters<RequestHandler>[1];
type Details = Parameters<RequestHandler>[3];

/** What browsers let every page do, at least after a click. */
const FREE = new Set<string>([
  'fullscreen',
  'pointerLock',
  'keyboardLock',
  'clipboard-sanitized-write',
  'mediaKeySystem',
  'openExternal',
] satisfies Permission[]);

/** What a stranger's page may ask the user for. */
const WORDS: Partial<Record<Permission, string>> = {
  geolocation: '获取您的位置',
  notifications: '显示通知',
  'clipboard-read': '读取剪贴板',
};

function wordsOf(permission: Permission, details: Details): string | undefined {
  if (permission !== 'media') return WORDS[permission];
  const kinds = 'mediaTypes' in details ? (details.mediaTypes ?? []) : [];
  const names = [kinds.includes('video') && '摄像头', kinds.includes('audio') && '麦克风'];
  return `使用${names.filter(Boolean).join('和') || '摄像头和麦克风'}`;
}

/** By page and question. Whoever asks again gets the answer that the user has given. */
const answers = new Map<string, Promise<boolean>>();

function ask(page: Page, what: string): Promise<boolean> {
  const site = parseUrl(page.getURL())?.host ?? '';
  const question = `“${site}”想要${what}`;
  const known = answers.get(question);
  if (known) return known;
  const window = BrowserWindow.fromWebContents(page);
  const options = {
    type: 'question' as const,
    title: '权限请求',
    message: question,
    buttons: ['允许', '拒绝'],
    defaultId: 1,
    cancelId: 1,
  };
  const asked = window ? dialog.showMessageBox(window, options) : dialog.showMessageBox(options);
  const answer = asked.then(({ response }) => response === 0);
  answers.set(question, answer);
  return answer;
}

/**
 * Camera, microphone, place, clipboard and the like are for the client and the organisation's apps. Any link
 * in a message can open a stranger's page: in a window of its own it has to ask the user, as in any browser,
 * and as a part of our pages it gets nothing.
 */
export function bindPermissions(main: MainLogic): void {
  const { defaultSession } = session;
  defaultSession.setPermissionCheckHandler((_page, permission, origin, { embeddingOrigin }) => {
    const places = [origin, embeddingOrigin ?? origin];
    return FREE.has(permission) || places.every((place) => isOurAddress(main, place));
  });
  defaultSession.setPermissionRequestHandler(async (page, permission, answer, details) => {
    const isOurs = isOurAddress(main, page.getURL());
    if (FREE.has(permission) || (isOurs && isOurAddress(main, details.requestingUrl))) {
      return answer(true);
    }
    const what = wordsOf(permission, details);
    const isWindow = !isOurs && page.getType() === 'window';
    answer(isWindow && what !== undefined && (await ask(page, what)));
  });
}
