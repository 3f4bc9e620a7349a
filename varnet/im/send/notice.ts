import { Modal, type ModalProps, type ShowDom } from 'component-kit';
import { getText } from '../../shared/lang';

/** A dialog that tells something. */
export const showNoticeModal = (options: ModalProps): ShowDom =>
  Modal.show({
    title: getText('messagePage.footer.title', '提示'),
    btn: [{ txt: getText('button.know', '我知道了'), type: 'primary' }],
    content: '',
    ...options,
  });
