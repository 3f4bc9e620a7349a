import type { ModalProps, ShowDom } from 'component-kit';
import { ofLogin } from '../../shared/dialogs/own-layer';
import { getText } from '../../shared/lang';

/** A dialog that tells something. */
export const showNoticeModal = (options: ModalProps): ShowDom =>
  ofLogin.show({
    title: getText('messagePage.footer.title', '提示'),
    btn: [{ txt: getText('button.know', '我知道了'), type: 'primary' }],
    content: '',
    ...options,
  });
