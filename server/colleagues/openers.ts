import { DESIGN, PROJECT } from '../world/sample/groups';

/** What colleagues of the sample account come up with by themselves: who, to which group if any, what. */
export const OPENERS: { account: string; group?: string; says: string[] }[] = [
  { account: 'wangxiaoming', says: ['接口文档我整理好了，你先看', '有空帮我提提意见'] },
  { account: 'noah.fischer', group: PROJECT, says: ['The nightly build is green again. ☀️'] },
  { account: 'zhaomin', says: ['登录页换了张照片，晚点发你看'] },
  { account: 'emma.brown', says: ['Quick heads-up: the signed copy is on its way to you.'] },
  { account: 'fengxue', group: PROJECT, says: ['回归测试跑完了，只剩一条待确认。'] },
  { account: 'linzihan', group: DESIGN, says: ['深色模式的新图标放到素材库了，大家随便挑毛病 🙈'] },
  { account: 'lisi', says: ['中午一起吃饭？', '楼下新开了家面馆'] },
  { account: 'wuting', group: PROJECT, says: ['搜索接口加了按发送人过滤，文档同步更新了。'] },
  { account: 'xupeng', says: ['你的快递放前台了，记得拿'] },
  { account: 'hewei', group: PROJECT, says: ['客户那边对新版本反馈不错，大家辛苦了 👏'] },
];
