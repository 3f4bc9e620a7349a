import { getText } from '../../lang';
import { bus } from '../../page';

/** A tag, whose attributes may hold a mark too, or a mark. */
const TAG_OR_MARK = /<(?:[^<>"']|"[^"]*"|'[^']*')*>|\[插图 (http[^ \n<>]+) ?\]/g;
const CLASS = 'img-Illustration';

const quoted = (value: string): string => value.replaceAll('"', '&quot;');

/**
 * Shows the pictures that the text of an app message names. A picture on a stranger's server would tell
 * him who has read the message, and when: whoever shows it says whose are shown.
 */
export const imgMark2HTML = (html: string, isShown: (address: string) => boolean): string =>
  html.replace(TAG_OR_MARK, (found, address?: string) =>
    address && isShown(address)
      ? `<img class="${CLASS}" src="${quoted(address)}" alt="${quoted(found)}" />`
      : found,
  );

/** Names the pictures of a text where there is room for a line alone. */
export const imgMark2Text = (text: string): string =>
  text.replace(/\[插图 http[^ \n<>]+ ?\]/g, () => getText('messagePage.body.picture', '[图片]'));

/** Opens the picture viewer on all illustrations of the page, at the one that was clicked. */
function openIllustrationImgs(picture: HTMLImageElement): void {
  const pictures = [...document.querySelectorAll<HTMLImageElement>(`img.${CLASS}`)];
  bus()?.emit('openPicPreview', {
    imgs: pictures.map(({ src }, fid) => ({ fid, originUrl: src })),
    defFid: pictures.findIndex(({ src }) => src === picture.src),
    width: picture.naturalWidth,
    height: picture.naturalHeight,
  });
}

declare global {
  /** Called with the picture of an illustration that was clicked. */
  var _openIllustrationImgs: typeof openIllustrationImgs | undefined;
}

// Every screen module has a copy of this file; the page needs one listener. A handler in the markup
// would be a script in it, which the page's content policy refuses. Dialogs keep their clicks to
// themselves, so it hears them on their way in.
if (!globalThis._openIllustrationImgs) {
  const onClick = ({ target }: MouseEvent): void => {
    if (!(target instanceof HTMLImageElement) || !target.classList.contains(CLASS)) return;
    globalThis._openIllustrationImgs?.(target);
  };
  document.addEventListener('click', onClick, true);
}
globalThis._openIllustrationImgs = openIllustrationImgs;
