/*
 * Shows a group's picture and name, and lets members with the right to do so change both in place.
 * A chosen file goes through a check of its extension, the crop dialog and the upload; a typed
 * name goes through `TextField` to `rename`. Both paths wait for the server first, then update the
 * conversation's entry and announce the change on the bus. As others may change the group during
 * that wait, both read the store again before they write.
 */
import { type ChangeEvent, useCallback, useState } from 'react';
import { isResSuccess, reasonOf } from '../../../../shared/answers/answer';
import { getText } from '../../../../shared/lang';
import { bus, mainAction } from '../../../../shared/page';
import { contacts } from '../../../../shared/page/event-names';
import { text } from '../../../../shared/values/read';
import { showCropperModal } from '../../../../shared/widgets/cropper';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { toast } from '../../../../shared/widgets/toast';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { UserAvatar } from '../../../../shared/widgets/user-avatar';
import { leads } from '../../../members/roles';
import { store } from '../../../store';
import type { GroupInfo } from '../../../store/groups/state';
import { TextField } from './text-field';

const LONGEST = 20;
const TIP_SECONDS = 5;
const ONLY_MANAGERS = '1';
/**
 * Looks at the end of the name, in either case: "a.JPG" and "a.jpeg" pass, "a.png.txt" doesn't.
 */
const PICTURES = /\.(?:jpe?g|png)$/i;

const { group: groups, session } = store.action;

/**
 * Returns false so that `rename` can show the message and refuse in one step.
 */
const fail = (content: string): false => {
  toast.error({ content, duration: TIP_SECONDS });
  return false;
};

/**
 * The answer tells the field whether it can close: false keeps it open with the text that was
 * typed.
 */
async function rename(group_id: string, name: string): Promise<boolean> {
  // `length` counts UTF-16 units: 20 Chinese characters pass and 21 don't, while many emoji count
  // as two.
  if (name.length > LONGEST) {
    return fail(getText('groupDetails.nameLong', '群名称最多允许20个字符，请调整后再试。'));
  }
  // A blank name isn't sent. The field closes and the group keeps its name.
  if (!name.trim()) return true;
  if (!isResSuccess(await groups.updateGroup({ group_id, name }))) return false;
  // Somebody may have given it another one since.
  const now = groups.getGroupData(group_id)?.name ?? name;
  session.mergeSesInfo(group_id, { title: now });
  bus()?.emit(contacts.updateGroup, { group_id, name: now });
  return true;
}

async function upload(group_id: string, file: File): Promise<void> {
  // Remembered before the upload, to notice afterwards whether the picture was changed in between.
  const before = groups.getGroupData(group_id)?.avatar;
  const answer = await groups.uploadGroupAvatar({ file, group_id });
  // Spreading turns a missing answer into an empty object, so reading `fid` can't throw.
  const fid = text({ ...answer }.fid);
  if (!fid) {
    fail(getText('groupDetails.avatarFailed', '头像上传失败：') + reasonOf(answer));
    return;
  }
  // The upload yields only the picture's id; its address has to be asked for separately. Without
  // an address nothing is stored, so the old picture stays.
  const found = await mainAction()?.userInfo.getUserLogo({ fuid: group_id, fid });
  const avatarUrl = found?.url;
  if (!avatarUrl) {
    fail(getText('groupDetails.avatarMissing', '头像地址获取失败！'));
    return;
  }
  const now = groups.getGroupData(group_id)?.avatar;
  // With 'A' before and 'B' uploaded, the store may still hold 'A' or already hold 'B', and both
  // go on. If it holds 'C', a different picture has arrived meanwhile, and this one must not cover
  // it.
  if (now !== before && now !== fid) return;
  groups.mergeGroupInfo(group_id, { avatar: fid, avatarUrl });
  session.mergeSesInfo(group_id, { avatar: fid, avatarUrl });
  bus()?.emit(contacts.updateGroup, { group_id, avatar_url: avatarUrl });
}

async function changeAvatar(id: string, { target }: ChangeEvent<HTMLInputElement>): Promise<void> {
  // The file is taken out before the input is cleared, since clearing empties its list.
  const [file] = target.files ?? [];
  // The same file can then be chosen again.
  target.value = '';
  if (!file) return;
  // The input's `accept` is only a hint to the file dialog, where other files can still be picked.
  if (!PICTURES.test(file.name)) {
    fail(getText('groupDetails.avatarKind', '头像图片仅支持jpg、png，请重新选择。'));
    return;
  }
  const result = await showCropperModal({ imageFile: file });
  if (result.isOk) await upload(id, result.file);
}

const Avatar = ({ group: { id, name, avatar, avatarUrl } }: { group: GroupInfo }) => (
  <UserAvatar uid={id} name={name} type="2" avatar={avatar} url={avatarUrl} />
);

/** A group's picture and name, which those who may can change. */
export function GroupTitle({ group }: { group: GroupInfo }) {
  const { id, name = '', permissions, updateGroupOnly } = group;
  const [isEdited, edit] = useState(false);
  const close = useCallback(() => edit(false), []);
  // Anyone may edit unless the group restricts it to managers. `String` makes 1 and '1' count
  // alike, and a group without the setting is open to all its members.
  const isFree = leads(permissions) || String(updateGroupOnly) !== ONLY_MANAGERS;
  const editName = getText('groupDetails.editName', '编辑群名称');
  return (
    <div className="group-title">
      {isFree ? (
        <label className="editable" title={getText('groupDetails.editAvatar', '编辑群头像')}>
          <Avatar group={group} />
          <SvgIcon type="iconbianjiqunming" />
          <input
            type="file"
            accept=".jpg,.jpeg,.png"
            className="visually-hidden"
            aria-label={getText('groupDetails.editAvatar', '编辑群头像')}
            onChange={(event) => void changeAvatar(id, event)}
          />
        </label>
      ) : (
        <Avatar group={group} />
      )}
      {isEdited ? (
        <TextField
          value={name}
          label={editName}
          save={(typed) => rename(id, typed)}
          onClose={close}
        />
      ) : (
        <h3 className="one-line" title={name}>
          {name}
        </h3>
      )}
      {isFree && !isEdited && (
        <ToolButton
          icon="iconbianjiqunming"
          className="mini"
          title={editName}
          onClick={() => edit(true)}
        />
      )}
    </div>
  );
}
