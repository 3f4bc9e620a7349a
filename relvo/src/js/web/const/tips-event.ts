import { tipsType } from './tips-type';

const ofGroup = (event: string) => [tipsType.GROUP, event] as const;

/** Events that a system line tells: their tips type and their name on the wire. */
export const tipsEvent = {
  create: ofGroup('create'),
  updateName: ofGroup('updateName'),
  updateIcon: ofGroup('updateIcon'),
  updateAnnounce: ofGroup('updateAnnounce'),
  updateValidate: ofGroup('updateValidate'),
  invite: ofGroup('invite'),
  join: ofGroup('join'),
  kick: ofGroup('kick'),
  leave: ofGroup('leave'),
  dismiss: ofGroup('dismiss'),
  transferOwner: ofGroup('transferOwner'),
  addManager: ofGroup('addManager'),
  removeManager: ofGroup('removeManager'),
  recallMsg: [tipsType.MSG_TYPE, 'recallMsg'],
  newGroupShareFile: ofGroup('newGroupShareFile'),
} as const;
