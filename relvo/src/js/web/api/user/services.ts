import { decoratorTool } from '../../../helpers/decorator-tool';
import { Socket } from '../../data-handle/main';
import * as fetch from '../../fetch/user';

const go = decoratorTool('user');

/** What the server's HTTP services do for the user domain, as they answer it. */
export class UserServices extends Socket {
  // Profiles, and the names that the user gives to others.
  readonly GoGetUserinfo = go('GoGetUserinfo', fetch.getUserinfo);
  readonly GoUpUserinfo = go('GoUpUserinfo', fetch.upUserinfo);
  readonly GoUpCustomUserinfo = go('GoUpCustomUserinfo', fetch.upCustomUserinfo);
  readonly GoUploadAvatar = go('GoUploadAvatar', fetch.uploadAvatar);
  readonly GoApplyMobileNumber = go('GoApplyMobileNumber', fetch.applyMobileNumber);
  readonly GoSendAuditLog = go('GoSendAuditLog', fetch.sendAuditLog);
  readonly GoQueryUserFields = go('GoQueryUserFields', fetch.queryUserFields);
  readonly GoGetUid = go('GoGetUid', fetch.getUid);
  readonly GoGetAlias = go('GoGetAlias', fetch.getAlias);
  readonly GoSetAlias = go('GoSetAlias', fetch.setAlias);

  // Work states.
  readonly GoGetWorkState = go('GoGetWorkState', fetch.getWorkState);
  readonly GoAddWorkState = go('GoAddWorkState', fetch.addWorkState);
  readonly GoDelWorkState = go('GoDelWorkState', fetch.delWorkState);
  readonly GoSetWorkState = go('GoSetWorkState', fetch.setWorkState);
  readonly GoQueryWorkState = go('GoQueryWorkState', fetch.queryWorkState);

  // Stickers and emojis.
  readonly GoGetStickerList = go('GoGetStickerList', fetch.getStickerList);
  readonly GoAddSticker = go('GoAddSticker', fetch.addSticker);
  readonly GoDelSticker = go('GoDelSticker', fetch.delSticker);
  readonly GoGetEmojiTabList = go('GoGetEmojiTabList', fetch.getEmojiTabList);
  readonly GoGetEmojiDetailList = go('GoGetEmojiDetailList', fetch.getEmojiDetailList);
  readonly GoCollectEmoji = go('GoCollectEmoji', fetch.collectEmoji);
  readonly GoRemoveEmoji = go('GoRemoveEmoji', fetch.removeEmoji);

  // Messages that the user should not miss, and people whose messages he follows.
  readonly GoGetAtMeMsgList = go('GoGetAtMeMsgList', fetch.getAtMeMsgList);
  readonly GoGetAtOthersMsgList = go('GoGetAtOthersMsgList', fetch.getAtOthersMsgList);
  readonly GoGetFollowMsgList = go('GoGetFollowMsgList', fetch.getFollowMsgList);
  readonly GoGetLastFollowMsg = go('GoGetLastFollowMsg', fetch.getLastFollowMsg);
  readonly GoGetEmojiReactionMsg = go('GoGetEmojiReactionMsg', fetch.getEmojiReactionMsg);
  readonly GoGetFollowList = go('GoGetFollowList', fetch.getFollowList);
  readonly GoAddFollow = go('GoAddFollow', fetch.addFollow);
  readonly GoDelFollow = go('GoDelFollow', fetch.delFollow);

  // Messages put aside.
  readonly GoGetDealLaterCount = go('GoGetDealLaterCount', fetch.getDealLaterCount);
  readonly GoGetDealLaterList = go('GoGetDealLaterList', fetch.getDealLaterList);
  readonly GoAddDealLater = go('GoAddDealLater', fetch.addDealLater);
  readonly GoRemoveDealLater = go('GoRemoveDealLater', fetch.removeDealLater);
  readonly GoRemoveAllDealLater = go('GoRemoveAllDealLater', fetch.removeAllDealLater);
  readonly GoDoneDealLater = go('GoDoneDealLater', fetch.doneDealLater);
  readonly GoCompleteDealLater = go('GoCompleteDealLater', fetch.completeDealLater);

  // Settings of the user and of the organisation.
  readonly GoGetConfByKeys = go('GoGetConfByKeys', fetch.getConfByKeys);
  readonly GoSetConfByKeys = go('GoSetConfByKeys', fetch.setConfByKeys);
  readonly GoGetUserConfig = go('GoGetUserConfig', fetch.getUserConfig);
  readonly GoHideLeftApp = go('GoHideLeftApp', fetch.hideLeftApp);
  readonly GoGetSensitive = go('GoGetSensitive', fetch.getSensitive);
  readonly GoUpdateSensitive = go('GoUpdateSensitive', fetch.updateSensitive);

  // Passwords. The two calls for a forgotten one work without a login.
  readonly GoResetPwd = go('GoResetPwd', fetch.resetPwd);
  readonly GoPwdConfig = go('GoPwdConfig', fetch.getPwdConfig);
  readonly GetUserInfoAccount = go('GetUserInfoAccount', fetch.getUserInfoAccount);
  readonly GoForgetPwd = go('GoForgetPwd', fetch.forgetPwd);
}
