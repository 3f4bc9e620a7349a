import { Modal } from 'component-kit';
import { getText } from '../../shared/lang';
import { store } from '../store';

/** Says why a conversation can't go on. It goes however the user answers. */
export function showRemoved(id: string, content: string, isGroupGone = false): void {
  Modal.error({
    title: getText('sessionPage.title', '提示'),
    content: content || getText('sessionPage.remove', '移除会话'),
    btn: [{ txt: getText('button.yes', '确定'), type: 'primary' }],
    onClickKey: () => {
      void store.action.session.deleteSession(id, isGroupGone);
      return true;
    },
  });
}
