/*
 * Puts the list and the content of the favourites side by side in a modal for as long as the store
 * says so. The two panes get no props and meet in the store, which is cleared when the window
 * goes.
 */
import './favourites.css';
import { Modal } from 'component-kit';
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { getText } from '../../shared/lang';
import { store } from '../store';
import { FavouriteContentPane } from './content-pane';
import { FavouriteListPane } from './list-pane';

const MASK = '-2';

function Window() {
  const { clear } = store.action.collection;
  // The cleanup runs however the window is unmounted, so the store is cleared even if no button of
  // the modal was used.
  useEffect(() => () => clear(), [clear]);
  return (
    <Modal
      visible
      className="modal-my-collection"
      title={getText('mycollection.title', '我的收藏')}
      btn={null}
      maskClosable={false}
      onClickKey={(key) => {
        if (key !== MASK) clear();
        return false;
      }}
    >
      <FavouriteListPane />
      <FavouriteContentPane />
    </Modal>
  );
}

/** The window of favourites, while it is open. */
export const MyCollection = observer(function MyCollection() {
  return store.state.collection.show ? <Window /> : null;
});
