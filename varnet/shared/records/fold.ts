import { getText } from '../lang';
import { companyConfig } from '../page';
import { asset } from '../page/public-path';
import type { FoldConf } from '../types';

/** Ids of the entries that stand for all folded app conversations and all folded groups. */
export const foldAppId = '-333';
export const foldGroupId = '-222';

/** What the entry of the folded groups shows, whatever groups it holds. */
export const foldGroupSes = {
  id: foldGroupId,
  get title() {
    return getText('sessionPage.foldedGroups', '折叠的群聊');
  },
  mark: 0,
  type: '2',
  avatar: '',
  avatarUrl: asset('img/folded-groups.svg'),
  isCall: '1',
  isTop: '0',
  topTime: '0',
  isPublicGroup: false,
} as const;

/** How the organisation folds app conversations. */
export function getFoldConf(): FoldConf {
  const { switch: isOn, white_list, oa_channel } = companyConfig().fold_conf ?? {};
  return {
    isSwitch: Number(isOn) === 1,
    whiteMap: Object.fromEntries((white_list ?? []).map((id) => [id, 1])),
    id: foldAppId,
    title: oa_channel?.name || getText('sessionPage.foldedApps', '订阅号消息'),
    avatar: oa_channel?.logo_media_id ?? '',
    avatarUrl: '',
    isCall: '1',
    isTop: '0',
    topTime: '0',
  };
}
