import type { ModalProps, ShowDom } from 'component-kit';
import { getText } from '../../shared/lang';
import { ofLogin } from '../../shared/widgets/dialogs/own-layer';

/** A dialog that tells something. */
export const showNoticeModal = (options: ModalProps): ShowDom =>
  ofLogin.show({
    title: getText('messagePage.footer.title', '提示'),
    btn: [{ txt: getText('button.know', '我知道了'), type: 'primary' }],
    content: '',
    ...options,
  });
