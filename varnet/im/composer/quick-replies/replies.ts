import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';
import { requestTip } from '../../../shared/widgets/request-tip';

type Actions = NonNullable<ReturnType<typeof mainAction>>['msgTrain'];

/** How a change of the stored replies went. */
export type Saved = Awaited<ReturnType<Actions['addQuickReply']>>;
export type ReplyClass = ReturnType<Actions['creatQRCls']>;
export type Reply = ReplyClass['replys'][number];

/** Every user has it, under this name. */
export const DEFAULT_CLASS = '1';

export function replyActions(): Actions {
  const actions = mainAction()?.msgTrain;
  if (!actions) throw new Error('Quick replies need the shell');
  return actions;
}

export const replyClasses = (): readonly ReplyClass[] =>
  mainState()?.msgTrain.quickReplyConf.value.classifys ?? [];

/** The one that everybody has is stored under a name that each client shows in its language. */
export const nameOf = ({ classify_id, classify_name }: ReplyClass): string =>
  classify_id === DEFAULT_CLASS && classify_name === '默认分组'
    ? getText('quickReply.defaultClass', '默认分组')
    : classify_name;

/** What each change is called when its end is told. */
const NAMES = {
  add: () => getText('quickReply.add', '添加快捷回复'),
  edit: () => getText('quickReply.edit', '编辑快捷回复'),
  remove: () => getText('quickReply.remove', '删除快捷回复'),
  classes: () => getText('quickReply.saveClasses', '保存分组配置'),
  addClass: () => getText('quickReply.addClass', '添加分组'),
};

/** Tells how a change went, and hands the answer on. */
export async function told(what: keyof typeof NAMES, change: Promise<Saved>): Promise<Saved> {
  const saved = await change;
  const name = [NAMES[what]()];
  if (saved.isOk) {
    requestTip.show({ errMsg: getText('quickReply.done', '$0成功', name), errStatus: 'success' });
  } else {
    requestTip.show({ errMsg: getText('quickReply.failed', '$0失败。', name) + saved.errMsg });
  }
  return saved;
}
