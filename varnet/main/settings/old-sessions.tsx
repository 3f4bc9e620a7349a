import { Dropdown, Menu } from 'component-kit';
import { observer } from 'mobx-react';
import { isResSuccess } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { imAction, imState } from '../../shared/page';
import { getCurrTs } from '../../shared/shared-utils';

const DAY = 86_400;
const AGES = [30, 90, 365];

interface Talk {
  id: string;
  /** Seconds; "0" when nobody has said anything yet. */
  updateTime: string;
}

/** Those that nobody has written in for some days. One that was just opened isn't old, and may hold a draft. */
export const olderThan = (days: number, talks: readonly Talk[], now: number): Talk[] =>
  talks.filter(({ updateTime }) => Number(updateTime) > 0 && now - Number(updateTime) > days * DAY);

/** For how many days the last conversation of the list has been silent at least. */
export function agesIn(talks: readonly Talk[], now: number): number[] {
  const last = talks.findLast(({ updateTime }) => Number(updateTime) > 0);
  return AGES.filter((days) => now - Number(last?.updateTime ?? 0) > days * DAY);
}

const sessions = (): readonly Talk[] => imState()?.session.sessionList ?? [];

/** When the server refuses the first, it is asked for no other, and the user is told once. */
async function remove(days: number): Promise<void> {
  const [first, ...others] = olderThan(days, sessions(), getCurrTs());
  const actions = imAction()?.session;
  if (!first || !actions || !isResSuccess(await actions.deleteSession(first.id))) return;
  for (const { id } of others) void actions.deleteSession(id);
}

export const OldSessions = observer(function OldSessions() {
  const ages = agesIn(sessions(), getCurrTs());
  if (ages.length === 0) return null;
  const menu = (
    <Menu className="settings-old-sessions">
      <p className="hint">
        {getText('settings.oldSessions.what', '本功能用于批量移除长期不用的会话')}
        <br />
        {getText('settings.oldSessions.back', '移除之后的会话您可以通过搜索找回')}
      </p>
      <Menu.Divider />
      {ages.map((days) => (
        <Menu.Item key={days} onClick={() => void remove(days)}>
          {getText('settings.oldSessions.item', '移除超过$0天没有交流的会话', [days])}
        </Menu.Item>
      ))}
    </Menu>
  );
  return (
    <p className="hint">
      {getText('settings.oldSessions.before', '适当')}
      <Dropdown
        trigger="click"
        placement="topLeft"
        overlayProps={{ animProps: { animConfig: { opacity: [1, 0] }, duration: 150 } }}
        overlay={menu}
      >
        <button type="button" className="panel-link-default" aria-haspopup="menu">
          {getText('settings.oldSessions.link', '移除长期不用的会话')}
        </button>
      </Dropdown>
      {getText('settings.oldSessions.after', '，也可以有效改善流畅度方面使用体验')}
    </p>
  );
});
