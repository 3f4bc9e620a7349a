/*
 * Holds one long group conversation that exercises nearly everything a line can carry: files,
 * films, links, voice, merged records, a strong notice, and texts that are quoted, marked, edited,
 * recalled or answered with emoji. Quotes count back over the messages already posted in the
 * group, so the order of lines is part of the data. At 15:44 on day 4, quotes: 2 skips the remark
 * of 15:31 and reaches the film of 15:30; a line added between them would move the quote to that
 * remark. The recalled line still counts as a message.
 */
import { PROJECT } from '../groups';
import { SAMPLE } from '../logins';
import { file, film, invited, link, merged, mixed, picture, strongNotice, voice } from '../pieces';
import type { Thread } from './thread';

/**
 * A long text of one heading and ten points, for seeing how a client shows a message of many
 * lines. It is a template literal, so line breaks reach the message as they stand here, and the
 * lines start at the margin because an indent would be sent along. It has no “@”, so the search
 * for mentions ends at once.
 */
const ROLL_OUT = `升级说明（第三版），请大家今天下班前看完：
1. 新版本在后台下载，下载完成后只提示一次，不打断正在进行的会议。
2. 用户选择“稍后”时，下次启动客户端再替换；三天内没有启动过的，由管理员统一推送。
3. Windows 上需要管理员权限的机器，由 IT 通过静默参数安装，名单在附件第二页。
4. 升级失败时保留旧版本，并把日志写到本机，反馈时请一起带上。
5. 回退窗口是 48 小时，过了之后只能重新安装旧版本。
6. 测试组从周四开始逐批验证，每批 200 台，有问题随时停。
7. 海外同事的更新服务器在法兰克福，下载时间会长一些。
8. 这次不改本地数据库的结构，聊天记录不受影响。
9. 装过测试版的同事会收到两次提示，选哪一次都可以。
10. 有例外需求的部门，请周二下班前回复。`;

const CODE = `@张三 替换前先校验，写法参考：
\`\`\`ts
// 静默升级：下次启动时才替换
export async function prepareUpdate(version: string) {
  const file = await download(\`/release/\${version}.zip\`, 3);
  return verify(file);
}
\`\`\``;

/** The group in which a newcomer finds every kind of message. */
export const project: Thread = {
  with: PROJECT,
  lines: [
    ['6 10:05', 'hewei', '6.13 的目标再对一下：启动时间压到 1.2 秒以内，聊天记录搜索可用。'],
    ['6 10:11', 'lisi', '启动这边 @张三 在看，搜索 @吴婷 的接口周三能联调。'],
    ['6 10:24', 'wuting', '接口文档更新了，分页从 0 开始，别再写成 1 了 😂'],
    ['6 10:25', 'priya.nair', 'That was me. Sorry! 🙈', { quotes: 1 }],
    ['6 11:00', 'lisi', invited('lisi', 'chenguoqiang', 'priya.nair', 'linzihan')],
    ['6 16:40', 'huangzhiyuan', '服务端这边把超时改成 8 秒了，客户端的重试间隔不用动。'],
    ['5 10:02', 'noah.fischer', 'Morning! Startup is at 1.6 s on my old laptop. Still too slow.'],
    ['5 10:09', SAMPLE.account, '我昨晚量过，一半时间花在读头像缓存上，今天改成用到再读。'],
    ['5 10:10', 'lisi', '👍'],
    ['5 17:48', SAMPLE.account, '改完了，1.1 秒。'],
    [
      '5 17:50',
      'noah.fischer',
      'Confirmed: 1.15 s here. 🎉',
      { reactions: { 庆祝: ['lisi', SAMPLE.account, 'hewei'] } },
    ],
    [
      '4 11:20',
      'fengxue',
      '昨天的包有两个问题：窗口最大化后字体发虚，还有断网重连偶尔多一条提示。',
    ],
    ['4 11:31', SAMPLE.account, '字体那个我找到原因了，今天修。'],
    ['4 14:15', 'fengxue', file('list')],
    ['4 14:16', 'fengxue', '回归清单在这里，打勾的都过了。', { quotes: 1 }],
    ['4 15:02', 'chenguoqiang', '双屏拖动窗口再帮我看一眼？我这边只有一块屏。'],
    ['4 15:30', 'wangxiaoming', film],
    ['4 15:31', 'wangxiaoming', '登录流程录了一段，没看到卡顿。'],
    ['4 15:44', 'chenguoqiang', '第 5 秒那里按钮闪了一下。', { quotes: 2 }],
    ['3 09:58', 'lisi', CODE],
    [
      '3 10:06',
      SAMPLE.account,
      '收到，校验不过就保留旧版本。',
      { quotes: 1, reactions: { 收到: ['lisi'] } },
    ],
    ['3 13:30', 'lisi', picture('board')],
    ['3 13:31', 'lisi', '上午讨论的结论，先拍下来。', { marked: 'lisi' }],
    ['3 18:10', 'hewei', '周四起逐批升级，每批 200 台。大家辛苦。', { marked: 'hewei' }],
    ['2 10:12', 'fengxue', ROLL_OUT, { reactions: { 收到: ['wuting', 'noah.fischer', 'lisi'] } }],
    ['2 10:40', 'noah.fischer', 'Could we have this in English, too?'],
    [
      '2 11:05',
      'noah.fischer',
      link(
        '<web_open>/workbench/release',
        'Release notes for the desktop client',
        'What changed in this version, known limits and how to update in silent mode.',
      ),
      { edited: true },
    ],
    ['2 16:20', 'zhaomin', '登录页的新稿在这里，二维码换到了右上角。'],
    ['2 16:21', 'zhaomin', picture('draft')],
    [
      '2 16:28',
      SAMPLE.account,
      mixed('“整体可以。左边这块要不要换成照片？我找了一张：', 'photo', '“不合适的话再找。'),
      { edited: true },
    ],
    [
      '2 16:33',
      'zhaomin',
      '照片会更亲切，我试试。',
      { quotes: 1, reactions: { 爱心: [SAMPLE.account, 'linzihan'] } },
    ],
    ['1 11:02', 'lisi', file('guide'), { marked: 'lisi' }],
    ['1 11:20', 'wangxiaoming', '第二页的名单少了测试组。', { quotes: 1, isOldQuote: true }],
    ['1 11:21', 'wangxiaoming', '我又看错了，在第三页。', { recalled: true }],
    ['1 14:06', 'hewei', voice('aboutVenue')],
    ['1 14:20', 'hewei', picture('venue')],
    [
      '1 16:24',
      'wangxiaoming',
      merged(
        '群聊的聊天记录',
        ['lisi', '安装包签名好了，今晚可以发第一批。', '安装包签名好了，今晚可以发第一批。'],
        ['emma.brown', 'Works on my machine.', 'Works on my machine.'],
        [SAMPLE.account, picture('photo'), '[图片]'],
        ['lisi', file('guide'), '[文件] 桌面端升级流程说明（第三版）.pdf'],
        ['emma.brown', 'Great picture!', 'Great picture!'],
      ),
    ],
    [
      '1 17:45',
      SAMPLE.account,
      strongNotice('今晚八点停机升级，请提前保存文档。', 'lisi', 'wangxiaoming', 'zhaomin'),
    ],
    [
      85,
      'noah.fischer',
      'The new build passes every check on Windows. Could someone look at the update prompt before Friday?',
    ],
    [
      75,
      SAMPLE.account,
      '@王小明 @李四 升级提示我来改，文案按这个定：“新版本已下载，重启后生效”。',
      {
        quotes: 1,
        unreadBy: ['zhaomin', 'linzihan', 'priya.nair'],
        reactions: { 强: ['noah.fischer', 'hewei'] },
      },
    ],
    [
      62,
      'lisi',
      '好，我下午把包发给测试',
      { reactions: { 强: [SAMPLE.account, 'wangxiaoming'], 加油: ['fengxue'] } },
    ],
  ],
};
