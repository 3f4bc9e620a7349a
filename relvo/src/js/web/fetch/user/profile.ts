import { omit } from 'lodash-es';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { toPlainObject } from '../../../util/to-plain-object';
import { geData } from '../../data-handle/main';
import { changing, type EndpointData, reading } from '../config';

export const getUserinfo = reading<'target_uid' | 'web_support'>({
  path: 'custom/userinfo',
  after: ({ target_uid }) => ({ target_uid: target_uid || geData.uid }),
});

const update = changing<string>({ path: 'im/user/update' });
const updateCustom = changing<'user_info' | 'user_custom_info'>({ path: 'custom/user/update' });

/** Keeps the profile's new values, which messages carry from now on. */
async function keepingProfile(call: Promise<Rec>, sent: unknown): Promise<Rec> {
  // Another user may have logged in before the answer comes; his profile is another record.
  const profile = geData.user_info;
  const answer = await call;
  if (isSuccess(answer) && isRecord(sent)) Object.assign(profile, toPlainObject(sent));
  return answer;
}

/** Changes fields of the own profile. The password has a call of its own. */
export function upUserinfo(data: EndpointData<string> = {}): Promise<Rec> {
  const fields = omit(data, 'pwd');
  const user_info = { ...fields, cid: geData.cid, uid: geData.uid };
  return keepingProfile(update({ ...fields, user_info }), user_info);
}

/** The same for fields that the organisation has made up itself. */
export const upCustomUserinfo = (data: Parameters<typeof updateCustom>[0] = {}): Promise<Rec> =>
  keepingProfile(updateCustom(data), data.user_info);

export const uploadAvatar = changing<'file'>({ path: 'file/upload_avatar' });

export const applyMobileNumber = changing<'target_uid' | 'target_cid'>({
  path: 'gointerface/apply/mobile',
});

/** Tells the organisation that a protected detail was shown. */
export const sendAuditLog = changing<'op_type' | 'op_objs' | 'desc'>({
  path: 'gointerface/audit',
  json: true,
});

export const queryUserFields = reading<'uids' | 'fields'>({
  path: 'gointerface/user/batchQuery',
  json: true,
});

export const getUid = reading<'name'>({ path: 'im/user/getUid' });

/** Names that the user gives to people ("1") and groups ("2"). */
export const getAlias = reading({ path: 'gointerface/alias/list' });
export const setAlias = changing<'ptg' | 'type' | 'alias' | 'description'>({
  path: 'gointerface/alias/set',
});
