/*
 * Draws the top of a group's settings: title, private alias, QR code, notice, robot link and id.
 * `GroupHead` takes the group from its parent and keeps just the name of the open dialog, while
 * `Alias` keeps its own editing state. Saving an alias and copying the id both end in a toast when
 * they fail, through `fail`. An alias goes from `TextField` to `saveAlias`, whose boolean tells
 * the field how it went.
 */
import { observer } from 'mobx-react';
import { useCallback, useState } from 'react';
import settings from '../../../../../settings.json';
import { codeOf, reasonOf } from '../../../../shared/answers/answer';
import { useRenewed } from '../../../../shared/answers/renewal';
import { getText } from '../../../../shared/lang';
import { imgMark2Text } from '../../../../shared/messages';
import { loginText, mainAction } from '../../../../shared/page';
import { getAliasById } from '../../../../shared/records';
import { copyText } from '../../../../shared/shared-utils';
import { toast } from '../../../../shared/widgets/toast';
import { store } from '../../../store';
import type { GroupInfo } from '../../../store/groups/state';
import { groupPage } from '../../group-page';
import { LinkRow, ValueRow } from '../rows';
import { NoticeDialog, noticeOf } from './notice';
import { QrCodeDialog } from './qr-code';
import { TextField } from './text-field';
import { GroupTitle } from './title';

const LONGEST = 20;
const GROUP = 2;
const TIP_SECONDS = 5;
const DONE_SECONDS = 3;

/**
 * Gives false back, so that a caller can tell the user and report the failure in one return.
 */
const fail = (content: string): false => {
  toast.error({ content, duration: TIP_SECONDS });
  return false;
};

/**
 * Resolves to true when the server answers with code 0. Any other answer leads to a toast with its
 * reason and to false.
 */
async function saveAlias(ptg: string, typed: string): Promise<boolean> {
  const alias = typed.trim();
  // The length is taken after trimming and before anything is sent: 20 passes, 21 is refused. It
  // counts UTF-16 units, so most emoji take two or more. An empty alias passes and is sent as it
  // is.
  if (alias.length > LONGEST) {
    return fail(getText('groupDetails.aliasLong', '备注信息最多允许20个字符，请调整后再试。'));
  }
  const answer = await mainAction()?.userInfo.setAlias({ ptg, type: GROUP, alias });
  if (codeOf(answer) === 0) return true;
  return fail(getText('groupDetails.aliasFailed', '备注信息保存失败：') + reasonOf(answer));
}

async function copyId(id: string): Promise<void> {
  if (await copyText(id)) {
    const content = getText('groupDetails.copied', '已复制到剪切板。');
    toast.success({ content, duration: DONE_SECONDS });
  } else fail(getText('groupDetails.notCopied', '未能成功复制，缺少剪切板写入权限。'));
}

/**
 * Shows either a row with the alias or a field to edit it. Without an alias the row's value says
 * 未设置, but its hint stays empty.
 */
const Alias = observer(function Alias({ id }: { id: string }) {
  const [isEdited, edit] = useState(false);
  const close = useCallback(() => edit(false), []);
  useRenewed('aliases');
  const alias = getAliasById(id);
  const title = getText('groupDetails.alias', '群聊备注');
  if (isEdited) {
    return (
      <div className="setting-row">
        <span>{title}</span>
        <TextField
          value={alias}
          label={getText('groupDetails.aliasHint', '群聊备注仅自己可见')}
          save={(text) => saveAlias(id, text)}
          onClose={close}
        />
      </div>
    );
  }
  return (
    <ValueRow
      title={title}
      value={alias || getText('groupDetails.noticeNull', '未设置')}
      hint={alias}
      action={getText('groupDetails.editAlias', '编辑群聊备注')}
      icon="iconbianjiqunming"
      onClick={() => edit(true)}
    />
  );
});

/**
 * Points the side frame at the robot page of this group, then turns the setting switch off.
 */
function openRobot(id: string): void {
  store.action.additional.setSideIframe({ visible: true, url: groupPage('robot', id) });
  store.action.session.setSettingSwitch(false);
}

/** A group's name, notice and QR code. */
export function GroupHead({ group }: { group: GroupInfo }) {
  // One value for both dialogs, so they can't be open together. A closed dialog is unmounted, and
  // what was typed in it is gone when it opens again.
  const [dialog, open] = useState<'code' | 'notice'>();
  const close = useCallback(() => open(undefined), []);
  // The row shows plain text, so image marks in the notice are replaced by words first.
  // `NoticeDialog` gets the group itself and draws the images.
  const notice = imgMark2Text(noticeOf(group));
  const code = getText('groupDetails.code', '群二维码');
  const noticeTitle = getText('groupDetails.notice', '群聊公告');
  // The cast converts nothing and `includes` compares strictly, so the ids in the settings file
  // must be strings. A number there would never match.
  const hasRobot = (settings.groupRobotOrgIds as string[]).includes(loginText('cid'));
  return (
    <div className="setting-group-head">
      <GroupTitle group={group} />
      <Alias id={group.id} />
      <ValueRow title={code} action={code} icon="iconqrcode" onClick={() => open('code')} />
      <ValueRow
        title={noticeTitle}
        value={notice || getText('groupDetails.noticeNull', '未设置')}
        hint={notice}
        action={noticeTitle}
        icon="iconbianjiqungonggao"
        onClick={() => open('notice')}
      />
      {hasRobot && (
        <LinkRow
          title={getText('groupDetails.robot', '群数字人')}
          onClick={() => openRobot(group.id)}
        />
      )}
      <ValueRow
        title={getText('groupDetails.id', '群聊ID')}
        action={getText('groupDetails.copy', '复制到剪切板')}
        icon="icon-plugin_copy"
        onClick={() => void copyId(group.id)}
      />
      {dialog === 'code' && <QrCodeDialog group={group} onClose={close} />}
      {dialog === 'notice' && <NoticeDialog group={group} onClose={close} />}
    </div>
  );
}
