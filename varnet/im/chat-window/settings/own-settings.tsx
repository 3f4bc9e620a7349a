import { isMatch } from 'lodash-es';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { isResSuccess } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { bus, mainAction } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { getCurrTs } from '../../../shared/shared-utils';
import type { SessionRecord } from '../../../shared/types';
import { showSetConvClassModal } from '../../session-list/classes/set-dialog';
import { store } from '../../store';
import { LinkRow, SwitchRow } from './rows';

const flag = (isOn: boolean) => (isOn ? '1' : '0');

type Place = Pick<SessionRecord, 'isTop' | 'topTime'>;

/** By conversation, where it stands once the server has answered all that is on its way. */
const places = new Map<string, Promise<Place>>();
// What is on its way then may never be answered.
bus()?.on(main.logout, () => places.clear());

/**
 * The conversation moves in the list at once, and back when the server refuses, unless another device has pinned
 * it or let it go since.
 */
async function pin({ id, isTop, topTime }: SessionRecord, isOn: boolean): Promise<boolean> {
  const { mergeSesInfo, messageIsTop } = store.action.session;
  const wanted = { isTop: flag(isOn), topTime: isOn ? String(getCurrTs()) : '0' } as const;
  const before = places.get(id) ?? { isTop, topTime };
  mergeSesInfo(id, wanted);
  const answered = messageIsTop(id, wanted.isTop);
  const place = answered.then((answer) => (isResSuccess(answer) ? wanted : before));
  places.set(id, place);
  const stands = await place;
  if (places.get(id) === place) places.delete(id);
  const now = store.state.session.sessionInfo.get(id);
  if (stands !== wanted && now && isMatch(now, wanted)) mergeSesInfo(id, stands);
  return stands === wanted;
}

interface OwnSettingsProps {
  session: SessionRecord;
  pinTitle: string;
}

/** The settings that only concern the user himself: pinned, muted, folded. */
export const OwnSettings = observer(function OwnSettings({ session, pinTitle }: OwnSettingsProps) {
  const { id, type, isTop, isCall } = session;
  const train = mainAction()?.msgTrain;
  const isMuted = isCall !== '0';
  const isFoldable = isMuted && type === ondrel.CONVERSATION_TYPE_GROUP && train;
  return (
    <div className="setting-part">
      <SwitchRow title={pinTitle} checked={isTop !== '0'} onChange={(isOn) => pin(session, isOn)} />
      <SwitchRow
        title={getText('groupSetting.setCall', '消息免打扰')}
        checked={isMuted}
        onChange={async (isOn) =>
          isResSuccess(await store.action.session.messageIsCall(id, flag(isOn)))
        }
      />
      {isFoldable && (
        <SwitchRow
          title={getText('groupSetting.setFold', '折叠该群聊')}
          checked={train.hasFoldGid(id)}
          onChange={(isOn) => train.updateFoldGroupIds(isOn ? 'add' : 'del', id)}
        />
      )}
      <LinkRow
        title={getText('convClass.set', '设置分组')}
        onClick={() => showSetConvClassModal({ sesId: id })}
      />
    </div>
  );
});
