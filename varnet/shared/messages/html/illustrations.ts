import { bus } from '../../page';

const MARK = /\[插图 (http[^ \n]+) ?\]/g;
const CLASS = 'img-Illustration';

const quoted = (value: string): string => value.replaceAll('"', '&quot;');

/** Shows the pictures that the text of an app message names. */
export const imgMark2HTML = (html: string): string =>
  html.replace(
    MARK,
    (mark, address) =>
      `<img class="${CLASS}" src="${quoted(address)}" alt="${quoted(mark)}" onclick="_openIllustrationImgs(this)" />`,
  );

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
  /** Called by the pictures that `imgMark2HTML` writes. */
  var _openIllustrationImgs: typeof openIllustrationImgs | undefined;
}

globalThis._openIllustrationImgs = openIllustrationImgs;
