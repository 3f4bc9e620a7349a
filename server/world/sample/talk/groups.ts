/*
 * Holds the group conversations of the sample apart from the project group, as plain data. A
 * Teller turns the lines into messages: it looks up the author by account, finds mentions in the
 * text and posts in order of time, not in the order of this list. Strings become texts, while
 * pieces such as a file or a place bring their own type.
 */
import { BADMINTON, DESIGN, LUNCH, NEWS, RELEASE } from '../groups';
import { SAMPLE } from '../logins';
import { card, file, picture, place, redPacket, rooms, sticker } from '../pieces';
import type { Thread } from './thread';

export const groups: Thread[] = [
  {
    with: DESIGN,
    unread: 1,
    lines: [
      ['3 10:40', 'zhaomin', '深色模式的对比度我重新量了一遍，次要文字要再亮一点。'],
      ['3 11:00', 'linzihan', '收到，今天出一版。'],
      ['2 14:10', 'zhouning', '空状态的插画要不要统一成线描？现在两种风格混着用。'],
      ['2 14:19', 'linzihan', '同意统一，我把旧的换掉。'],
      ['1 15:05', 'linzihan', rooms],
      ['1 15:06', 'linzihan', '下周的走查订在 302 可以吗？'],
      ['1 15:09', 'zhaomin', sticker],
      [83, 'wangxiaoming', '@张三 按钮的文字定了吗？'],
    ],
  },
  {
    with: NEWS,
    unread: 2,
    lines: [
      ['8 16:00', 'zhengjie', '本月生日会周五下午四点在一楼咖啡区，欢迎大家来吃蛋糕。'],
      ['4 17:30', 'zhengjie', picture('photo')],
      [
        '4 17:32',
        'zhengjie',
        '上周团建的照片，原图放在云盘“团建”文件夹。',
        { reactions: { 爱心: ['wuting', 'sunyue', 'olivia.martin'], 庆祝: ['hewei'] } },
      ],
      [
        '2 09:30',
        'xupeng',
        card({
          head: { text: '群公告' },
          body: { content: '周四 16:00 全员会，地点一楼报告厅。材料提前一天放到群共享。' },
        }),
      ],
      [130, 'xupeng', '周六上午 9 点到 12 点办公楼网络检修，需要加班的同事请提前安排。'],
      [112, 'zhengjie', '@所有人 年度体检预约已开放，请在月底前选好时间。'],
    ],
  },
  {
    with: RELEASE,
    lines: [
      [
        '7 15:10',
        'emma.brown',
        'Screens for the store page are final. Windows and macOS share the same set.',
      ],
      ['7 15:50', 'olivia.martin', 'Great, legal has signed off on the text as well.'],
      ['6 17:04', 'lucas.weber', file('notes')],
      [
        '6 17:10',
        'emma.brown',
        'All green, ready to ship.',
        { reactions: { DONE: [SAMPLE.account, 'lucas.weber'] } },
      ],
    ],
  },
  {
    with: BADMINTON,
    lines: [
      ['5 18:20', 'chenguoqiang', '周四晚上七点老地方，来的扣 1'],
      ['5 18:21', 'wuting', '1'],
      ['5 18:21', 'chenxiaofeng', '1'],
      ['5 18:22', 'zhoukai', '1'],
      ['5 18:24', SAMPLE.account, '我晚到十分钟'],
      ['5 18:30', 'chenguoqiang', place],
      ['4 21:40', 'chenguoqiang', redPacket],
      ['4 21:41', 'wuting', '谢谢国强！'],
    ],
  },
  {
    with: LUNCH,
    lines: [
      ['5 11:30', 'daniel.kim', 'Today: 25 minutes on writing release notes people actually read.'],
      ['5 12:40', 'priya.nair', 'Loved it. Slides?'],
      ['5 12:52', 'daniel.kim', file('notes')],
      ['2 11:15', 'daniel.kim', 'Next week somebody from the desktop team? @张三 your turn 😄'],
      ['2 11:42', SAMPLE.account, 'Happy to. “Why the window opens in half the time”.'],
    ],
  },
];
