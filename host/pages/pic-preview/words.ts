/** The page's words for those who have the client speak English. */
const ENGLISH: Readonly<Record<string, string>> = {
  图片查看器: 'Picture viewer',
  放大: 'Zoom in',
  缩小: 'Zoom out',
  原尺寸: 'Original size',
  自适应: 'Fit to window',
  适合宽度: 'Fit width',
  适合高度: 'Fit height',
  顺时针旋转: 'Rotate right',
  逆时针旋转: 'Rotate left',
  左右翻转: 'Flip horizontally',
  上下翻转: 'Flip vertically',
  提取文字: 'Read the text',
  保存: 'Save',
  上一张: 'Previous',
  下一张: 'Next',
  已经是第一张了: 'This is the first picture',
  已经是最后一张了: 'This is the last picture',
  最小化: 'Minimize',
  最大化: 'Maximize',
  还原: 'Restore',
  关闭: 'Close',
  '图片保存成功(': 'Picture saved (',
  打开所在位置: 'show in folder',
  ')。': ').',
  'UI缩放中，可能影响正常操作，': 'The window is zoomed, which may get in the way. ',
  点此恢复: 'Reset',
  没有提取到文字: 'No text was found ',
  '从图片提取文字中...': 'Reading the text...',
  '图片信息异常，请稍后重试。':
    "There's something wrong with this picture. Please try again later.",
  '数据传递异常，无法正常展示要查看的图片。': "The picture can't be shown.",
  '图片加载失败，可能资源过期或已被清理或网络异常。':
    "The picture can't be loaded. It may have expired, or the network is down.",
};
/**
 * The way back needs a different English text for each Chinese one: of two equal ones, only the
 * later entry would survive here.
 */
const CHINESE = Object.fromEntries(Object.entries(ENGLISH).map(([text, other]) => [other, text]));

/**
 * Shared by say and speak. It starts as false, so the texts on the page must be Chinese until the
 * first call of speak.
 */
let isEnglish = false;

/** A text of the page, in the language that the client speaks. */
export const say = (text: string): string => (isEnglish && ENGLISH[text]) || text;

/** Changes the words that stand on the page already. */
export function speak(language: string): void {
  // Any language other than 'en' counts as Chinese. Past this line the language really changes, so
  // flipping the flag is enough, and the dictionary chosen is the one that leads away from the
  // current texts.
  if (isEnglish === (language === 'en')) return;
  isEnglish = !isEnglish;
  const words = isEnglish ? ENGLISH : CHINESE;
  // Only a whole text matches: 放大 becomes "Zoom in", but the same word with spaces around it, or
  // inside a longer text, stays as it is.
  const inOther = (text: string): string => words[text] ?? text;
  document.documentElement.lang = isEnglish ? 'en' : 'zh-CN';
  document.title = inOther(document.title);
  for (const element of document.body.querySelectorAll<HTMLElement>('[title], [aria-label]')) {
    if (element.title) element.title = inOther(element.title);
    if (element.ariaLabel) element.ariaLabel = inOther(element.ariaLabel);
  }
  // Goes through text nodes rather than elements, because setting an element's textContent would
  // remove its child elements and their listeners.
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    node.nodeValue = inOther(node.nodeValue ?? '');
  }
}
