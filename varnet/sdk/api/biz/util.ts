/*
 * Small services for apps: opening links, pictures and other apps, cropping a picture, and showing
 * forwarded messages. Handlers that need the app are made by functions that take it; the others
 * work from the call's data and the caller's context alone. util binds them to one app and wraps
 * each with who may call it. Missing parts of the client are answered with an error code or passed
 * over, not thrown.
 */
import type { ShowDom } from 'component-kit';
import zxFuns from '../../../shared/host/zx-funs';
import { readBody } from '../../../shared/messages/body';
import { bus, imAction, imServices, loginText, mainAction } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { preprocessUrl, supUrlProtocol } from '../../../shared/shared-utils';
import { list, record, text } from '../../../shared/values/read';
import { webHost } from '../../../shared/values/web-host';
import { addressOf, isStranger, isWhiteListDomain, refused } from '../../trust';
import {
  type AppBridge,
  anyone,
  type CallContext,
  checked,
  echoing,
  type Group,
  type Handler,
  organisation,
} from '../types';
import { storedValues } from './storage';
import { textsOf } from './switches';

const NOT_READY = 'Pellin运行时错误';

/** Tells an app what it is to open. */
export const PARAMS_EVENT = 'biz.util.onH5AppParams';

const openLink: Handler = (data) => {
  const { url, target } = record(data);
  const given = text(url) ?? '';
  const address = /^https?:\/\//.test(given) ? given : `http://${given}`;
  // In a plain browser noopener keeps the opened page from getting a handle on this window.
  if (!zxFuns.isDesktop) window.open(address, '_blank', 'noopener');
  else if (target === 'new') void zxFuns.openBrowserWindow({ url: address });
  else void zxFuns.openUrl(address);
};

const openLinkCardUrl =
  (app: AppBridge): Handler =>
  async (data, other) => {
    const url = text(record(data).url);
    if (!url) return { _code: '1', errmsg: '参数错误，缺少要打开的 url。' };
    const open = imAction()?.additional.openMsgUrl;
    if (!open) return { _code: '-110', errmsg: 'H5APP运行时错误，无法打开链接卡片URL' };
    // Completed before the check below, so that what is judged is the very address that is opened.
    const address = supUrlProtocol(preprocessUrl(url));
    // The client's own links call people and start programs. From a stranger's page that takes a click.
    if (!webHost(address) && (await isStranger(app, other))) {
      return refused('biz.util.openLinkCardUrl', other);
    }
    // Not awaited: the answer '0' says that opening has begun, not that it succeeded.
    void open(address);
    return { _code: '0' };
  };

/**
 * A picture's address as the app's page would load it; empty for a file, which the page couldn't
 * load. The client could, but on Windows, opening a file on another computer tells it who the user
 * is.
 */
function pictureAddress(address: string, other?: CallContext): string {
  // An empty base would make the URL constructor throw, so it becomes undefined.
  const base = addressOf(other) || undefined;
  // An address that can't be parsed, such as 'b.png' without a base, is replaced by about:blank.
  // Its protocol isn't among those allowed below, so the result is empty instead of an exception.
  const { protocol, href } = new URL(URL.canParse(address, base) ? address : 'about:blank', base);
  return /^(?:https?|data|blob):$/.test(protocol) ? href : '';
}

const imagePreview: Handler = (data, other) => {
  const { images, current } = record(data);
  // Addresses that may not be shown stay in the list as empty texts, so that positions match those
  // in the app's images.
  const addresses = textsOf(images).map((image) => pictureAddress(image, other));
  if (!addresses.some(Boolean)) return;
  const first = pictureAddress(text(current) ?? '', other);
  // If the current picture isn't in the list, indexOf gives -1 and the first one is shown.
  imServices()?.openPictures({
    imgs: addresses.map((originUrl, fid) => ({ fid, originUrl })),
    defFid: Math.max(0, addresses.indexOf(first)),
  });
};

const openNative: Handler = (data) => {
  const { name, param } = record(data);
  const uid = text(record(param).uid);
  const events = bus();
  // The profile is the one view that can be opened here, and it needs both a uid and the page's
  // bus.
  if (name !== 'userProfile' || !uid || !events) return { _code: '1' };
  events.emit(main.personalInfo, { uid });
  return undefined;
};

const getImageUrlByFid: Handler = (data) => {
  const prefix = loginText('imgUrlPrefix');
  if (!prefix) return { _code: '-1' };
  // Ids are encoded because they become part of a query: 'a b' ends up as 'a%20b'. The record's
  // key stays the id as given.
  return textsOf(record(data).fids).map((fid) => ({ [fid]: prefix + encodeURIComponent(fid) }));
};

/** Answers any caller, since only the app that was handed the key knows it. */
const getBlockActionSourceDetail: Handler = (data) => {
  const key = text(record(data).key);
  const kept = key && imAction()?.additional.getBlockActionSourceDetail(key);
  // A missing key and a key for which nothing is kept get the same answer.
  return kept || { _code: '-1' };
};

const openH5App =
  (app: AppBridge): Handler =>
  (data) => {
    const { appId, params } = record(data);
    const id = text(appId);
    if (!id || !params) return { _code: '1' };
    // An app that asks for itself is brought up and told its params by event, instead of being
    // opened again. Without bringUp it takes the way of any other app.
    if (id === app.id && app.bringUp) {
      app.bringUp();
      app.event(PARAMS_EVENT, params);
      return undefined;
    }
    const open = mainAction()?.mainInfo.openH5AppById;
    if (!open) return { _code: '-1' };
    open(id, record(params));
    return undefined;
  };

/** A picture of the app's own area of the window. */
const cropImage =
  (app: AppBridge): Handler =>
  async (data, other) => {
    // Judged by the calling page and before anything else, so other callers learn nothing about
    // the client or the app's place in it.
    if (!isWhiteListDomain(other)) {
      const address = addressOf(other);
      const where = address && `（应用URL：${address}）`;
      return { _code: '400', errmsg: `H5APP 缺少 biz.util.cropImgDataURLByRect 权限${where}` };
    }
    if (!zxFuns.isDesktop) return { _code: '-110', errmsg: NOT_READY };
    const { x, y, width, height } = record(data);
    // Null must become NaN here, since Number(null) is 0 and would pass as a position. Numbers
    // written as text are accepted.
    const [left = 0, top = 0, wide = 0, high = 0] = [x, y, width, height].map((one) =>
      Number(one ?? Number.NaN),
    );
    if ([left, top, wide, high].some(Number.isNaN)) return { _code: '1', errmsg: '参数错误' };
    const box = app.element?.getBoundingClientRect();
    if (!box) return { _code: '-110', errmsg: 'H5APP运行时错误' };
    // The app counts from the corner of its own element, but the client crops the whole page, so
    // the element's place is added. It is measured at each call because the element may have
    // moved.
    const area = { x: left + box.left, y: top + box.top, width: wide, height: high };
    const answer = record(await zxFuns.cropMainPage2DataURL(area));
    // Without data the client's own message is passed on as the reason.
    if (!answer.data) return { _code: '-110', errmsg: text(answer.errMsg) };
    return { _code: '0', data: answer.data };
  };

/** One open dialog of forwarded messages for each app. */
function combinedMessages() {
  // Handed over each time a dialog is opened; close looks for that dialog under _combineModal.
  const owner: { _combineModal?: ShowDom } = {};
  const show: Handler = (data) => {
    const open = globalThis.__zxShowCombineMsgsModal;
    if (!open) return { _code: '-110', errmsg: NOT_READY };
    // The messages lie in the first entry of dt, under combine; any missing level reads as empty
    // and ends in the error for wrong parameters.
    const { text: title, msgs } = record(record(list(record(data).dt)[0]).combine);
    const messages = list(msgs).map(readBody);
    if (messages.length === 0) return { _code: '1', errmsg: '参数错误' };
    open(null, text(title) || '-', messages, owner);
    return undefined;
  };
  // Closing when no dialog was opened does nothing.
  return { show, close: () => owner._combineModal?.remove() };
}

export function util(app: AppBridge): Group {
  // Created once for each app, so that destroy closes the dialog which showCombineMsgsModal of the
  // same app opened.
  const combined = combinedMessages();
  return {
    ...storedValues(app),
    openLink: anyone(openLink, { opens: 'window' }),
    openLinkCardUrl: anyone(openLinkCardUrl(app), { opens: 'window' }),
    imagePreview: anyone(imagePreview, { opens: 'picture' }),
    openNative: anyone(openNative, { opens: 'view' }),
    getImageUrlByFid: organisation(getImageUrlByFid),
    getBlockActionSourceDetail: anyone(getBlockActionSourceDetail),
    openH5App: anyone(openH5App(app), { opens: 'window' }),
    onH5AppParams: echoing(app, PARAMS_EVENT),
    cropImgDataURLByRect: checked(cropImage(app)),
    showCombineMsgsModal: anyone(combined.show, { opens: 'view' }),
    destroy: anyone(combined.close),
  };
}
