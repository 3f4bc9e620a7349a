import { BrowserWindow, dialog, type Session, session } from 'electron';
import { fill } from '../../../words/fill';
import { words } from '../../language';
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

/** What a stranger's page may ask the user for, in his language. */
function wishOf(permission: Permission, details: Details): string | undefined {
  const texts = words().host.permission;
  if (permission === 'geolocation') return texts.place;
  if (permission === 'notifications') return texts.notifications;
  if (permission === 'clipboard-read') return texts.clipboard;
  if (permission !== 'media') return undefined;
  const kinds = 'mediaTypes' in details ? details.mediaTypes : undefined;
  if (kinds?.length !== 1) return texts.cameraAndMicrophone;
  return kinds[0] === 'video' ? texts.camera : texts.microphone;
}

/** By question. Whoever asks again gets the answer that the user has given, as long as the window is open. */
const answers = new WeakMap<Page, Map<string, Promise<boolean>>>();

function ask(page: Page, wish: string): Promise<boolean> {
  const { permission } = words().host;
  const question = fill(permission.ask, [parseUrl(page.getURL())?.host, wish]);
  const given = answers.get(page) ?? new Map<string, Promise<boolean>>();
  answers.set(page, given);
  const known = given.get(question);
  if (known) return known;
  const window = BrowserWindow.fromWebContents(page);
  const options = {
    type: 'question' as const,
    title: permission.title,
    message: question,
    buttons: [permission.allow, permission.refuse],
    defaultId: 1,
    cancelId: 1,
  };
  const asked = window ? dialog.showMessageBox(window, options) : dialog.showMessageBox(options);
  const answer = asked.then(({ response }) => response === 0);
  given.set(question, answer);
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
    const wish = wishOf(permission, details);
    const isWindow = !isOurs && page.getType() === 'window';
    answer(isWindow && wish !== undefined && (await ask(page, wish)));
  });
}
