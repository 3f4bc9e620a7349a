/*
 * Holds the conversations between the sample account and one other party each, as plain data in
 * the same form as the groups. The other party is named twice, in with and as the author of its
 * lines, and the two have to agree. The Teller looks for an author among the applications first
 * and then among the users, so an assistant can talk here like a person.
 */
import { SAMPLE } from '../logins';
import { file, film, link, nameCard, picture, place, sticker, voice } from '../pieces';
import type { Thread } from './thread';

/**
 * Lines by this account are the sample user's own side of a conversation.
 */
const ME = SAMPLE.account;

/**
 * Extras after the text refer to other lines or people. In the first thread, quotes: 1 at 18:40
 * answers the file sent at 18:31, one message back, so a line put between them would be quoted
 * instead. Two lines may share a time, as at 10:15: sorting keeps equal times in written order, so
 * the name card still comes before the remark about it. The two unread messages there are the last
 * two lines.
 */
export const people: Thread[] = [
  {
    with: 'lisi',
    unread: 2,
    lines: [
      ['3 17:20', 'lisi', '明天评审你讲启动优化那部分？'],
      ['3 17:25', ME, '可以，我准备十分钟。'],
      ['2 12:05', 'lisi', voice('downstairs')],
      ['2 12:06', ME, '好，我拿下外套。'],
      ['1 10:15', 'lisi', nameCard('emma.brown')],
      ['1 10:15', 'lisi', '合同的事直接找她，回得很快。'],
      ['1 10:22', ME, '加上了，谢谢。'],
      ['1 18:31', ME, file('plan')],
      ['1 18:40', 'lisi', '收到，我晚上看。', { quotes: 1 }],
      [48, 'lisi', '会议室换了'],
      [47, 'lisi', '评审改到 302 会议室，三点开始'],
    ],
  },
  {
    with: 'emma.brown',
    lines: [
      ['2 17:30', 'emma.brown', 'Hi! The contract draft went to your legal team this morning.'],
      ['1 10:30', ME, 'Thanks, they had two small questions. I forwarded them to you.'],
      ['1 11:48', 'emma.brown', voice('contract')],
      [95, 'emma.brown', 'Both answered. The contract looks fine to us.'],
      [93, ME, 'The contract looks fine to us, too. Thank you!'],
    ],
  },
  {
    with: 'wangxiaoming',
    lines: [
      ['2 15:40', 'wangxiaoming', '本地消息库升级的时候要不要留旧表？'],
      ['2 15:50', ME, '留一个版本，下个版本再删，回退的时候用得上。'],
      ['2 15:52', 'wangxiaoming', '好嘞', { reactions: { OK: [ME] } }],
      ['1 16:02', 'wangxiaoming', film],
      ['1 16:03', 'wangxiaoming', '按你说的改了，你看第 4 秒。'],
      ['1 16:30', ME, '这下顺了 👌', { unreadBy: ['wangxiaoming'] }],
    ],
  },
  {
    with: 'zhaomin',
    lines: [
      ['4 14:50', ME, '头像加载前的占位色用哪个？'],
      ['4 14:56', 'zhaomin', '用列表底色再深一档，别用纯灰。'],
      ['4 15:20', 'zhaomin', picture('draft')],
      ['4 15:21', ME, sticker],
    ],
  },
  {
    with: 'noah.fischer',
    lines: [
      [
        '3 18:30',
        'noah.fischer',
        'Reconnect is fixed on my branch. Could you review it before I log off?',
      ],
      ['3 18:41', ME, 'Looking at it now.'],
      ['3 19:10', ME, 'Two small remarks, otherwise good. Have a nice evening!'],
      ['3 19:12', 'noah.fischer', 'Thanks! 🙏'],
    ],
  },
  {
    with: 'xupeng',
    lines: [
      ['5 13:40', 'xupeng', '你的门禁卡补好了，前台取。'],
      ['5 13:52', ME, '谢谢徐哥'],
      ['3 09:12', 'xupeng', place],
      ['3 09:13', 'xupeng', '周四的全员会在这里，别走错楼。'],
      [
        '3 09:20',
        'xupeng',
        link(
          '<web_open>/workbench/holiday',
          '国庆假期安排',
          '10 月 1 日至 7 日放假，10 月 8 日正常上班。值班表见正文。',
        ),
      ],
    ],
  },
  {
    with: 'assistant',
    lines: [
      ['4 09:00', 'assistant', '您好，我是 Pellin 助手。考勤、假期和报销进度都可以问我。'],
      ['4 09:31', ME, '我还有几天年假？'],
      ['4 09:31', 'assistant', '您今年还有 6.5 天年假，其中 2 天将在年底过期。'],
    ],
  },
];
