import { Modal, type ModalProps, ShowDom } from 'component-kit';
import type { ReactElement } from 'react';
import { bus } from '../../page';
import { main } from '../../page/event-names';

/** A login that ends takes the layer along. */
function endWithLogin(layer: ShowDom): ShowDom {
  const close = () => layer.remove();
  bus()?.on(main.logout, close);
  void layer.removePromise?.promise.then(() => bus()?.off(main.logout, close));
  return layer;
}

/** The kit's dialogs, for what concerns the user: nobody else has to answer it. */
export const ofLogin = {
  show: (props: ModalProps): ShowDom => endWithLogin(Modal.show(props)),
  error: (props: Parameters<typeof Modal.error>[0]): ShowDom => endWithLogin(Modal.error(props)),
  warning: (props: Parameters<typeof Modal.warning>[0]): ShowDom =>
    endWithLogin(Modal.warning(props)),
};

/**
 * Opens a dialog in a layer of its own. It gets the layer as its `rdom`, which it removes when it
 * closes; a login that ends takes it along.
 */
export function openDialog(draw: (layer: ShowDom) => ReactElement): ShowDom {
  const layer = new ShowDom();
  layer.init(draw(layer));
  return endWithLogin(layer);
}

/** While another dialog lies above that of the element, the keys of the page belong there. */
export function isInTopDialog(element: Element | null): boolean {
  const shown = document.querySelectorAll(':not(.kv-mask__hide) > [role=dialog]');
  return element !== null && shown[shown.length - 1] === element.closest('[role=dialog]');
}
