/*
 * Opens a dialog that shows messages in full, with tools to hide or show avatars, copy the text or
 * make a PDF. ExportRecords.open fills in what the request lacks and puts the dialog on a layer of
 * its own. The PDF tool goes through the host on the desktop, and through an explanation and the
 * browser's print dialog elsewhere.
 */
import './export.css';
import { Modal, type ShowDom } from 'component-kit';
import { useEffect, useRef, useState } from 'react';
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { WholeMessages } from '../../message-view/bubbles/height-limit';
import { type KeptMessage, KeptMessages } from '../kept-messages';
import { explainPrinting, printPage, savePdf } from './as-pdf';
import { copyMessages } from './as-text';

interface ExportRequest {
  title?: string;
  msgs?: readonly KeptMessage[];
}

/**
 * The one key for which the dialog's onClickKey answers false.
 */
const MASK = '-2';

function Tool(props: { name: string; hint: string; onClick(): void }) {
  const { name, hint, onClick } = props;
  return (
    <button type="button" className="panel-link-default" title={hint} onClick={onClick}>
      {name}
    </button>
  );
}

/**
 * Required holds because open has already replaced a missing title and missing messages.
 */
function ExportDialog({ title, msgs, rdom }: Required<ExportRequest> & { rdom: ShowDom }) {
  const [isShowAvatar, setShowAvatar] = useState(false);
  // A ref and not a state: nothing in the dialog is drawn differently while the explanation is
  // there.
  const explanation = useRef<ShowDom>(undefined);
  // The explanation is a modal of its own, outside this component's tree. Without this cleanup it
  // would outlive the dialog.
  useEffect(() => () => explanation.current?.remove(), []);
  const toPdf = () => {
    if (zxFuns.isDesktop) return void savePdf(title);
    // A second click takes the first explanation away before it shows another, so the ref always
    // holds the only one.
    explanation.current?.remove();
    explanation.current = explainPrinting(() => printPage(title));
  };
  // The label names what a click will do, not what is shown now: avatars are hidden at first, so
  // it begins with 显示头像.
  const avatars = isShowAvatar
    ? getText('export.hideAvatars', '隐藏头像')
    : getText('export.showAvatars', '显示头像');
  return (
    <Modal
      visible
      rdom={rdom}
      className="output-pdf-container"
      title={getText('export.title', '“$0”导出', [title])}
      btn={null}
      maskClosable={false}
      onClickKey={(key) => key !== MASK}
    >
      <div className="output-tools">
        <Tool name={avatars} hint={avatars} onClick={() => setShowAvatar(!isShowAvatar)} />
        <Tool
          name={getText('export.copy', '复制文本')}
          hint={getText('export.copyHint', '复制纯文本内容')}
          onClick={() => void copyMessages(msgs)}
        />
        <Tool
          name={getText('export.pdf', '导出PDF')}
          hint={getText('export.pdfHint', '导出PDF文件')}
          onClick={toPdf}
        />
      </div>
      <WholeMessages value>
        <KeptMessages
          messages={msgs}
          isWhole
          className={isShowAvatar ? undefined : 'hide-awatar'}
        />
      </WholeMessages>
    </Modal>
  );
}

/** Shows messages as a document, to be copied or saved. */
export const ExportRecords = {
  open({ title, msgs = [] }: ExportRequest): void {
    // Only a missing title gets the general name; an empty one stays empty.
    const name = title ?? getText('export.nameless', '要导出的聊天记录');
    openDialog((layer) => <ExportDialog title={name} msgs={msgs} rdom={layer} />);
  },
};
