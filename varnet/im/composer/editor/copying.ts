import { handsFree } from '../../../shared/answers/free-hands';
import zxFuns from '../../../shared/host/zx-funs';
import { copyElsToClipboard, getSelectionEls, getSelectionTxt } from '../../../shared/shared-utils';
import { loadPng2Clipboard } from '../files';
import type { EditorCore } from './core';
import { isEmoji } from './nodes';

/** The picture that is selected, if it is all that is selected. */
function selectedPicture(): { box: HTMLElement; picture: HTMLImageElement } | undefined {
  if (getSelectionTxt()) return undefined;
  const box = getSelectionEls();
  const picture = box.querySelector('img');
  return picture?.src && !isEmoji(picture) ? { box, picture } : undefined;
}

/** Puts a picture on the clipboard as other programs know pictures. */
async function copyPicture(box: HTMLElement, { src, dataset }: HTMLImageElement): Promise<boolean> {
  const address = `${src}#img.${dataset.ext ?? ''}`;
  if (zxFuns.isDesktop && zxFuns.cpImgExtRegx.test(address)) {
    if ((await zxFuns.copyImgToClipboard(address)) === true) return true;
  }
  return copyElsToClipboard(box, '', true);
}

/**
 * Texts are copied by the browser, also those with pictures; a picture alone is copied by the editor.
 * Where that fails, the browser has another try.
 */
export function followCopying({ area, caret, insertNodes }: EditorCore) {
  const stop = new AbortController();
  let isBrowsers = false;

  for (const name of ['copy', 'cut'] as const) {
    const copy = async (event: ClipboardEvent): Promise<void> => {
      const selected = isBrowsers ? undefined : selectedPicture();
      isBrowsers = false;
      if (!selected) return;
      event.preventDefault();
      const isCopied = await copyPicture(selected.box, selected.picture);
      // The user may have selected something else while the picture was copied.
      if (selectedPicture()?.picture.src !== selected.picture.src) return;
      if (isCopied) {
        if (name === 'cut') insertNodes([]);
        return;
      }
      isBrowsers = true;
      caret.focus();
      document.execCommand(name);
    };
    area.addEventListener(name, (event) => void copy(event), { signal: stop.signal });
  }

  return {
    /** Copies the picture at this address, or else what is selected. */
    async ctxMenuCopy(address: string): Promise<void> {
      const isFree = handsFree();
      if ((await loadPng2Clipboard(address)) || !isFree()) return;
      caret.focus();
      document.execCommand('copy');
    },
    stop: () => stop.abort(),
  };
}
