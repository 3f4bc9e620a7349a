import { element } from '../../dom';
import { words } from '../words';
import type { Panel } from './panels';
import { textOf, titleOf } from './parts';

/** After it there is only the way out. */
export function errorPanel(text: unknown): Panel {
  return {
    kind: 'error',
    title: '出错了',
    content: [titleOf('出错了'), textOf(words(text) || '未知异常')],
    confirm: { label: '关闭小程序', act: () => window.close() },
  };
}

/** The picture says how to reach the app's people. */
export function feedbackPanel(picture: string, appName: unknown): Panel {
  const image = Object.assign(new Image(197, 197), { src: picture, alt: '联系方式' });
  return {
    kind: 'feedback',
    title: '反馈',
    content: [
      titleOf('反馈'),
      element('b', '', words(appName)),
      image,
      textOf('请按照以上联系方式进行反馈'),
    ],
    confirm: { label: '确定', act: () => {} },
  };
}
