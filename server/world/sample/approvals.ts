import { perUser } from '../per-user';

/** Who asks for what, and what is to be known of it. */
export const REQUESTS: readonly [request: string, note: string][] = [
  ['赵敏 · 差旅申请', '上海 → 深圳，3 天，预算 ¥3,200'],
  ['林子涵 · 采购申请', '绘图板 1 台，¥2,680'],
  ['王小明 · 请假', '周五下午，半天'],
];

/** The requests that a user has answered. */
export const answeredBy = perUser((): string[] => [], 'approvals');
