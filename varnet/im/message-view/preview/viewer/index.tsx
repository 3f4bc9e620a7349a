/*
 * Puts the viewer into a React root of its own at the end of the body and lets callers change it
 * from outside React. One view object holds what is shown: a change is merged into it and drawn
 * anew, so a partial change keeps the other fields. The in-page display has at most one viewer:
 * open reuses it while it is there, and closing forgets it, so the next open builds a new one.
 */
import './viewer.css';
import '../spinner.css';
import { holdEsc } from 'component-kit/esc';
import { createRoot } from 'react-dom/client';
import { imgDefault } from '../../../../shared/app-config/constants';
import type { Display, PictureView } from '../controller';
import type { Direction } from '../older-pictures';
import { Viewer } from './viewer';

interface ViewerDoor {
  onTurnThePage(direction: Direction): void;
  onClose(): void;
}

export interface PicPreview {
  setData(view: Partial<PictureView>): void;
  close(): void;
}

const EMPTY: PictureView = {
  url: imgDefault,
  status: 'loading',
  isMultiple: true,
  isFirstImg: false,
  isLastImg: false,
};

/** Shows pictures over the page, where no window of the host can. */
export function renderToBody({
  onTurnThePage,
  onClose,
  ...first
}: ViewerDoor & Partial<PictureView>) {
  const block = document.createElement('div');
  block.dataset.desc = '图片查看器';
  document.body.append(block);
  const root = createRoot(block);
  let view: PictureView = { ...EMPTY, ...first };

  const close = (): void => {
    // Whoever still holds the viewer may close it again. The block is detached by then, so Esc is
    // released and onClose is called only once.
    if (!block.isConnected) return;
    releaseEsc();
    block.remove();
    root.unmount();
    onClose();
  };
  const draw = () => root.render(<Viewer view={view} turn={onTurnThePage} close={close} />);
  const releaseEsc = holdEsc(close, 'PicPreview');
  draw();

  const viewer: PicPreview = {
    setData(change) {
      view = { ...view, ...change };
      // A change can arrive after closing, and React throws when an unmounted root is rendered.
      if (block.isConnected) draw();
    },
    close,
  };
  return viewer;
}

/** The viewer that a browser's page has in place of the host's window. */
export function inPageViewer(turn: (direction: Direction) => void, onClosed: () => void): Display {
  let viewer: PicPreview | undefined;
  const onClose = () => {
    viewer = undefined;
    onClosed();
  };
  return {
    open(view) {
      if (viewer) viewer.setData(view);
      else viewer = renderToBody({ ...view, onTurnThePage: turn, onClose });
    },
    update: (view) => viewer?.setData(view),
    isOpen: () => viewer !== undefined,
  };
}
