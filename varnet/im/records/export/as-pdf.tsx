/*
 * Offers two ways from the shown messages to a PDF. On the desktop, savePdf lets the host print
 * and reports the outcome in a toast. In a browser, explainPrinting first shows which settings to
 * choose, and its button runs the callback it was given, for which printPage is meant.
 */
import { Modal, type ShowDom } from 'component-kit';
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { record, text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';

const SUCCESS_SECONDS = 6;
const FAILURE_SECONDS = 5;

/** The host asks where to, and prints the page as it is. */
export async function savePdf(title: string): Promise<void> {
  const answer = await zxFuns.printToPDF(title);
  // The order of the checks matters: no answer and a cancelled dialog both end quietly, and only
  // what is left without isOk is reported as a failure.
  const { isOk, isCancel, pdfPath, errMsg } = record(answer);
  if (!answer || isCancel) return;
  if (!isOk) {
    // With || an empty error message is replaced too, so the toast always gives some reason.
    const reason = text(errMsg) || getText('export.unknown', '未知错误');
    const content = getText('export.failed', '导出PDF失败，异常信息：') + reason;
    toast.error({ content, duration: FAILURE_SECONDS });
    return;
  }
  const path = text(pdfPath) ?? '';
  const link = (name: string, open: () => unknown) => (
    <button type="button" className="panel-link-default" onClick={open}>
      {name}
    </button>
  );
  toast.success({
    content: (
      <>
        {getText('export.saved', '“$0”导出为PDF成功。', [title])}
        {link(getText('export.openFile', '打开文件'), () => zxFuns.openFile(path))}
        &nbsp;&nbsp;
        {link(getText('export.openFolder', '打开文件夹'), () => zxFuns.showFileInFolder(path))}
      </>
    ),
    duration: SUCCESS_SECONDS,
    closable: true,
  });
}

/** What the browser's own dialog needs to be told. Answers how to take the explanation away. */
export function explainPrinting(print: () => void): ShowDom {
  // Each text is also the React key of its paragraph below, so no two steps may read the same.
  const steps = [
    getText(
      'export.printer',
      '1. 必须将「目标打印机」设置为“另存为PDF”或“Microsoft Print to PDF”，才能导出PDF。',
    ),
    getText(
      'export.background',
      '2. 如果在打印预览界面中内容显示空白，可以尝试勾选「更多设置/选项/背景图形」解决。',
    ),
    getText(
      'export.fullScreen',
      '3. 如果点击“保存”后未展示选择路径的界面，可以尝试退出浏览器的全屏或分屏模式解决。',
    ),
  ];
  return Modal.show({
    className: 'output-pdf-tips',
    title: getText('export.settings', '接下来的打印设置页中，需要您手动进行一些配置'),
    content: steps.map((step) => <p key={step}>{step}</p>),
    btn: [{ txt: getText('export.know', '我知道了，确定导出PDF'), type: 'primary' }],
    // Key '0' belongs to the single button in btn. With another key, print isn't called.
    onClickKey(key) {
      if (key === '0') print();
    },
  });
}

/** Browsers name the file after the page. */
export function printPage(title: string): void {
  // The title is remembered before it is overwritten, and put back only when print() has returned;
  // earlier, the dialog could pick up the wrong name.
  const own = document.title;
  document.title = title;
  window.print();
  document.title = own;
}
