import type { Fields } from '../../wire/fields';
import { body, FILE, fileItem, IMAGE, imageItem, senderOf, TEXT, textItem, tips } from '../body';
import type { User } from '../directory';
import { inboxOf, post, read } from '../inbox';
import {
  ALL_MEMBERS,
  type Conversation,
  inGroup,
  peopleIn,
  singleWith,
  TIPS,
  withApp,
} from '../messages';
import type { World } from '../world';
import { APPROVAL, CALENDAR } from './apps';
import { DESIGN, NEWS, PROJECT, RELEASE } from './groups';
import { SAMPLE } from './logins';
import { pdf } from './pdf';
import { HEIGHT, landscape, WIDTH } from './picture';

const HOUR = 60;
const DAY = 24 * HOUR;

/** Minutes ago, account of the sender, text; or the name of something other than text. */
type Line = [minutes: number, account: string, text: string];

const PHOTO = ':photo';
const NOTES = ':notes';
const LIST = ':list';

interface Thread {
  with: string;
  /** So many of the newest messages are unread by the sample account. */
  unread?: number;
  lines: Line[];
}

const GROUPS: Thread[] = [
  {
    with: PROJECT,
    lines: [
      [2 * DAY + 190, 'hewei', '6.13 的目标再对一下：启动时间压到 1.2 秒以内，聊天记录搜索可用。'],
      [2 * DAY + 184, 'lisi', '启动这边 @张三 在看，搜索 @吴婷 的接口周三能联调。'],
      [2 * DAY + 171, 'wuting', '接口文档更新了，分页从 0 开始，别再写成 1 了 😂'],
      [
        DAY + 260,
        'fengxue',
        '昨天的包有两个问题：窗口最大化后字体发虚，还有断网重连偶尔多一条提示。',
      ],
      [DAY + 251, SAMPLE.account, '字体那个我找到原因了，今天修。'],
      [
        DAY + 96,
        'noah.fischer',
        'Reconnect is fixed on my branch. Could someone review it before I log off?',
      ],
      [DAY + 90, 'wangxiaoming', 'Looking at it now.'],
      [3 * HOUR + 20, 'fengxue', LIST],
      [3 * HOUR + 18, 'fengxue', '回归清单在这里，打勾的都过了。'],
      [
        75,
        SAMPLE.account,
        '@王小明 @李四 升级提示我来改，文案按这个定：“新版本已下载，重启后生效”。',
      ],
      [62, 'lisi', '好，我下午把包发给测试'],
    ],
  },
  {
    with: DESIGN,
    unread: 1,
    lines: [
      [DAY + 320, 'zhaomin', '深色模式的对比度我重新量了一遍，次要文字要再亮一点。'],
      [DAY + 300, 'linzihan', '收到，今天出一版。'],
      [5 * HOUR, 'zhouning', '空状态的插画要不要统一成线描？现在两种风格混着用。'],
      [5 * HOUR - 9, 'linzihan', '同意统一，我把旧的换掉。'],
      [83, 'wangxiaoming', '@张三 按钮的文字定了吗？'],
    ],
  },
  {
    with: NEWS,
    unread: 2,
    lines: [
      [6 * DAY, 'zhengjie', '本月生日会周五下午四点在一楼咖啡区，欢迎大家来吃蛋糕。'],
      [3 * DAY, 'zhengjie', PHOTO],
      [3 * DAY - 2, 'zhengjie', '上周团建的照片，原图放在云盘“团建”文件夹。'],
      [4 * HOUR + 12, 'xupeng', '周六上午 9 点到 12 点办公楼网络检修，需要加班的同事请提前安排。'],
      [2 * HOUR + 5, 'zhengjie', '@所有人 年度体检预约已开放，请在月底前选好时间。'],
    ],
  },
  {
    with: RELEASE,
    lines: [
      [
        9 * DAY,
        'emma.brown',
        'Screens for the store page are final. Windows and macOS share the same set.',
      ],
      [9 * DAY - 40, 'olivia.martin', 'Great, legal has signed off on the text as well.'],
      [8 * DAY, 'lucas.weber', NOTES],
      [8 * DAY - 6, 'emma.brown', 'All green, ready to ship.'],
    ],
  },
];

const SINGLES: Thread[] = [
  {
    with: 'lisi',
    unread: 2,
    lines: [
      [DAY + 400, 'lisi', '明天评审你讲启动优化那部分？'],
      [DAY + 395, SAMPLE.account, '可以，我准备十分钟。'],
      [48, 'lisi', '会议室换了'],
      [47, 'lisi', '评审改到 302 会议室，三点开始'],
    ],
  },
  {
    with: 'emma.brown',
    lines: [
      [2 * DAY, 'emma.brown', 'Hi! The contract draft went to your legal team this morning.'],
      [DAY + 30, SAMPLE.account, 'Thanks, they had two small questions. I forwarded them to you.'],
      [2 * HOUR + 31, 'emma.brown', 'Both answered. The contract looks fine to us.'],
    ],
  },
  {
    with: 'wangxiaoming',
    lines: [
      [DAY + 600, 'wangxiaoming', '本地消息库升级的时候要不要留旧表？'],
      [DAY + 590, SAMPLE.account, '留一个版本，下个版本再删，回退的时候用得上。'],
      [DAY + 588, 'wangxiaoming', '好嘞'],
    ],
  },
  {
    with: 'zhaomin',
    lines: [
      [4 * DAY + 50, SAMPLE.account, '头像加载前的占位色用哪个？'],
      [4 * DAY + 44, 'zhaomin', '用列表底色再深一档，别用纯灰。'],
    ],
  },
];

const APPS: Thread[] = [
  {
    with: APPROVAL,
    unread: 1,
    lines: [
      [3 * DAY + 70, APPROVAL, '你的报销单 BX-0317（¥268.00）已通过。'],
      [DAY + 130, APPROVAL, '赵敏的差旅申请等待你处理'],
    ],
  },
  { with: CALENDAR, lines: [[5 * HOUR, CALENDAR, '15:00 客户端评审 · 302 会议室']] },
];

interface Part {
  minutes: number;
  conversation: Conversation;
  from: string;
  text: string;
}

function addMaterial(world: World) {
  const notes = pdf('Release notes 6.13', [
    '- The window opens in half the time.',
    '- Search finds messages, files and people.',
    '- Reconnecting no longer shows a second notice.',
  ]);
  const list = Buffer.from(
    '\ufeff编号,场景,结果\r\n1,断网 30 秒后重连,通过\r\n2,200 MB 文件续传,通过\r\n3,双屏拖动窗口,通过\r\n4,系统缩放 150%,待复测\r\n',
  );
  return {
    photo: world.files.addMade('sample-photo', '团建.png', 'image/png', landscape()),
    notes: world.files.addMade('sample-notes', 'release-notes-6.13.pdf', 'application/pdf', notes),
    list: world.files.addMade('sample-list', '回归清单.csv', 'text/csv', list),
  };
}

/** Everybody who is named after an "@", the whole group included. */
function mentionsIn(text: string, people: User[]): { uid: string; name: string }[] {
  const named = people.filter((user) => text.includes(`@${user.name}`));
  return text.includes('@所有人') ? [{ uid: '0', name: '所有人' }, ...named] : named;
}

/** Clients know a mention by the narrow space behind it. */
function markMentions(text: string, mentions: { name: string }[]): string {
  return mentions.reduce(
    (marked, { name }) => marked.replaceAll(`@${name} `, `@${name}\u2004`),
    text,
  );
}

/** Gives every conversation a past, so that a newcomer meets colleagues at work. */
export function addHistory(world: World, now: number): void {
  const byAccount = new Map(
    [...world.users.values()].reverse().map((user) => [user.account, user]),
  );
  const material = addMaterial(world);
  const things: Record<string, [string, Fields]> = {
    [PHOTO]: [IMAGE, imageItem(material.photo, WIDTH, HEIGHT)],
    [NOTES]: [FILE, fileItem(material.notes)],
    [LIST]: [FILE, fileItem(material.list)],
  };
  const threads = [
    ...GROUPS.map((thread) => ({ ...thread, conversation: inGroup(world, thread.with) })),
    ...SINGLES.map((thread) => ({
      ...thread,
      conversation: singleWith(world, SAMPLE.uid, byAccount.get(thread.with)?.uid ?? ''),
    })),
    ...APPS.map((thread) => ({ ...thread, conversation: withApp(world, thread.with, SAMPLE.uid) })),
  ];
  const parts = threads.flatMap(({ conversation, lines }) =>
    lines.map(([minutes, from, text]): Part => ({ minutes, conversation, from, text })),
  );

  const say = ({ minutes, conversation, from, text }: Part) => {
    const time = now - minutes * 60;
    const user = byAccount.get(from);
    const app = world.apps.get(from);
    const sender = user
      ? senderOf(user)
      : { uid: from, cid: SAMPLE.cid, name: app?.name ?? '', avatar: app?.logo ?? '' };
    const people = peopleIn(world, conversation).flatMap((uid) => world.users.get(uid) ?? []);
    const mentions = mentionsIn(text, people);
    const [type, item] = things[text] ?? [TEXT, textItem(markMentions(text, mentions))];
    post(world, conversation, {
      from: sender.uid,
      type,
      body: body(type, [item], sender, time, mentions),
      time,
      explicitFlag: mentions.length > 0 ? 1 : 0,
      mentions: mentions.map(({ uid }) => (uid === '0' ? ALL_MEMBERS : uid)),
    });
  };

  for (const group of world.groups.values()) {
    const [owner] = [...group.members.keys()].flatMap((uid) => world.users.get(uid) ?? []);
    if (!owner) continue;
    const created = tips('create', senderOf(owner), [], group.created);
    post(world, inGroup(world, group.id), {
      from: owner.uid,
      type: TIPS,
      body: created,
      time: group.created,
    });
  }
  for (const part of parts.sort((left, right) => right.minutes - left.minutes)) say(part);

  for (const { conversation, unread = 0 } of threads) {
    for (const uid of peopleIn(world, conversation)) {
      const news = uid === SAMPLE.uid ? unread : 0;
      const seen = conversation.messages.slice(0, conversation.messages.length - news);
      read(
        world,
        conversation,
        uid,
        seen.map((message) => message.id),
      );
    }
  }
  const inbox = inboxOf(world, SAMPLE.uid);
  for (const entry of inbox.entries) if (entry.unread === 0) entry.flags = 0;
  const project = inbox.find(PROJECT);
  if (project) inbox.change(project, { pinned: now - DAY * 60 });
  const news = inbox.find(NEWS);
  if (news) inbox.change(news, { muted: true });
}
