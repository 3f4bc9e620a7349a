import { im } from '../../varnet/shared/page/event-names';
import type { Device } from './device';
import type { Hands } from './hands';
import type { Others, Place } from './others';

/** The user at two devices, and whom he meets there. */
export interface Scene {
  here: Hands;
  there: Hands;
  others: Others;
  /** Somebody with whom there was much to talk about. */
  friend: Place;
  group: Place;
  /** A group that nobody has opened yet. He is one of its managers. */
  project: Place;
}

interface Talk extends Scene {
  /** Writes a message here, which both devices show then. Answers what it says. */
  say(place: Place): Promise<string>;
}

/** What a user changes at one of his devices. */
interface Choice {
  /** Does it, and does it again once he was told that it failed. */
  choose(): Promise<unknown>;
  isSeen(by: Device): Promise<boolean>;
}

/**
 * What nobody does for the user a second time: he may have chosen otherwise elsewhere by then. Each with the path or the
 * command's number that asks for it.
 */
export function choices(scene: Talk) {
  const { here, there, others, friend, group, project, say } = scene;
  const { device } = here;
  const { page } = device;
  const both = (place: Place) => Promise.all([here.enter(place), there.enter(place)]);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

  /** An entry of the list's menu, or the one that takes it back. */
  const toggle =
    (mark: string, ...entries: string[]) =>
    async () => {
      const isMarked = async (by: Device) => (await by.rowText(friend.id)).includes(mark);
      const before = await isMarked(device);
      return {
        choose: () => device.choose(device.row(friend.id), ...entries),
        isSeen: async (by: Device) => (await isMarked(by)) !== before,
      };
    };

  const setGroup = (field: 'name' | 'announce', value: string) =>
    page.evaluate(
      ([group_id, name, text]) =>
        void globalThis.__zxImStore__?.action.group.updateGroup({ group_id, [name]: text }),
      [project.id, field, value] as const,
    );

  return [
    ['mutes', 'im/session/update', toggle('muted', '消息免打扰', '关闭免打扰')],
    ['pins', 'im/session/update', toggle('pinned', '聊天置顶', '取消置顶')],
    [
      'calls a friend by another name',
      'gointerface/alias/set',
      async () => {
        const name = '老王';
        const { srv_msg_id } = await others.writeTo(friend);
        await here.enter(friend);
        await device.hear(srv_msg_id);
        await device.messages.last().locator('.avatar').click();
        await press('编辑备注');
        await page.keyboard.type(name);
        return {
          choose: () => press('保存'),
          isSeen: async (by) => (await by.rowText(friend.id)).includes(name),
        };
      },
    ],
    [
      'renames a group',
      'im/group/updateMemberGroupInfo',
      async () => {
        const name = others.nextName(project);
        return {
          choose: () => setGroup('name', name),
          isSeen: async (by) => (await by.rowText(project.id)).includes(name),
        };
      },
    ],
    [
      'tells a group something',
      'im/group/updateMemberGroupInfo',
      async () => {
        await both(project);
        const notice = others.nextName(project);
        return {
          choose: () => setGroup('announce', notice),
          isSeen: (by) => by.messages.filter({ hasText: notice }).isVisible(),
        };
      },
    ],
    [
      'makes a group',
      'im/group/createGroup',
      async () => {
        const before = await Promise.all([device, there.device].map((by) => by.rows()));
        const known = before.flat().map(({ id }) => id);
        await page.evaluate(
          ([event, userId]) => void globalThis.__mainEvent__?.emit(event, { userId }),
          [im.createGroup, friend.id] as const,
        );
        return {
          choose: () => press('确定'),
          isSeen: async (by) =>
            (await by.rows()).filter(({ id }) => !known.includes(id)).length === 1,
        };
      },
    ],
    [
      'marks a message',
      '10017',
      async () => {
        const text = await say(group);
        return {
          choose: () => here.mark(device.message(text)),
          isSeen: (by) => by.message(text).getByText('已标记').isVisible(),
        };
      },
    ],
    [
      'answers with an emoji',
      '10017',
      async () => {
        const text = await say(group);
        return {
          choose: async () => {
            await device.message(text).hover();
            await device.message(text).getByTitle('表情回复').click();
            await page.locator('.emoji-reply-panel').getByTitle('收到').first().click();
          },
          isSeen: (by) => by.message(text).locator('.inc-me').isVisible(),
        };
      },
    ],
    [
      'keeps a message',
      'collection/add',
      async () => {
        const text = await say(group);
        const before = others.countFavourites();
        return {
          choose: () => device.choose(device.message(text), '收藏'),
          isSeen: async () => others.countFavourites() === before + 1,
        };
      },
    ],
    [
      'removes a conversation',
      '10007',
      async () => {
        await both(group);
        await others.writeTo(friend);
        for (const by of [device, there.device]) await by.row(friend.id).waitFor();
        return {
          choose: () => device.choose(device.row(friend.id), '移除会话'),
          isSeen: async (by) => !(await by.row(friend.id).isVisible()),
        };
      },
    ],
  ] satisfies [what: string, request: string, begin: () => Promise<Choice>][];
}
