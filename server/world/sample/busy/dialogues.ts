/** What is said between two people or in a group; "A" begins. One line of a dialogue, one message. */
const read = (text: string): string[][] =>
  text
    .trim()
    .split('\n\n')
    .map((dialogue) => dialogue.split('\n'));

/**
 * A blank line parts two dialogues. Each line needs a letter, one space and then the words,
 * because act reads the speaker from the first character and cuts off two. The cast here is two
 * people, so a letter after B would speak as A.
 */
export const BETWEEN_TWO = read(`
A 在吗？合同第三页的金额和报价单对不上。
B 我看看，是含税和不含税的差别。
A 那以含税的为准？
B 对，我改好发你。

A 周四的会你去吗？
B 去，我坐高铁，9:12 到。
A 那我在出站口等你。

A 帮我看下这个报表，第二列是不是错位了？
B 是，筛选之后没有重新排序。
B 我修好了，你刷新一下。
A 好了，谢谢！

A Could you send me the latest price list?
B Sure, one moment.
B It's in the shared folder, under 2027.
A Got it, thanks.

A 客户问能不能提前一周交货。
B 提前三天可以，一周有点难。
A 那我先答应三天。

A 昨天的发票系统又退回来了
B 抬头少了“有限公司”四个字
A 😂 我重开

A Are you back in the office on Monday?
B Tuesday. Monday I am at the trade fair.
A Then let's talk on Tuesday at ten.
B Perfect.

A 你那边打印机能用吗？
B 三楼的可以，二楼的在修。

A 新来的同事工位安排好了吗？
B 靠窗那排，电脑下午到。
A 辛苦。

A 这个月的差旅我批了，下次记得附行程单。
B 好的，我补上。

A 下午三点电话会，号码没变。
B 收到

A 这周的周报你写还是我写？
B 我写，你补一下客户那段。
A 好，晚上给你。

A Did the samples arrive?
B This morning, all twelve.
A Great, then we can start.

A 车牌登记了没？明天访客多。
B 登记了，地下一层留了两个位。

A 培训的录像哪里能看？
B 学习平台，搜“报价”就有。
A 找到了。

A 你的快递在我这儿，好大一箱。
B 是展会的易拉宝，我下来拿 🙈

A Quick question: is the discount before or after tax?
B Before tax.
A Thank you!

A 海外那单的清关资料齐了吗？
B 差一份原产地证明，下午能到。

A 生日快乐 🎂
B 谢谢！蛋糕在茶水间，自己来切。

A 我先下线了，明早第一件事就弄这个。
B 不急，早点休息。
`);

/**
 * The same form, but with a cast of four, so the letters may go up to D.
 */
export const IN_GROUPS = read(`
A 今天的到货清单大家核对一下，有问题下班前说。
B 我这边少两箱，已经和司机确认了，明天补。
C 其他都对。

A 客户反馈登录慢，谁在看？
B 我在看，是证书过期前的重试。
B 换好了，现在正常。
C 👍

A Reminder: the weekly call moves to 14:30 today.
B Thanks!
C I'll be five minutes late.

A 上周的会议纪要整理好了，放在群共享。
B 收到
C 收到
D 收到，谢谢

A 这版方案客户基本同意，就差付款节点。
B 3-6-1 行不行？
A 他们想要 3-5-2，我觉得可以谈。
C 可以，别低于 3-5-2。

A 明天有雨，户外的活动改到室内。
B 那我把车取消了。

A 有没有人看到一把蓝色的伞？
B 前台有一把
A 是我的！谢谢 🙏

A Who can cover the support line on Friday afternoon?
B I can, from two to six.
A You are a star.

A 系统今晚十点升级，预计二十分钟。
B 需要提前通知客户吗？
A 已经发了邮件。

A 展会的名单最后确认一下，今天定票。
B 我和春燕去。
C 我只去第一天。

A The new price list is valid from Monday.
B Does it cover the old contracts?
A No, those keep their prices.
B 👍

A 司机师傅说高架封路，大家提前半小时出门。
B 多谢提醒

A 谁有去年的投标文件模板？
B 我有，稍等。
B 发你邮箱了。
A 收到，救命了。

A 本周客诉 3 起，都已回访，没有遗留。
B 辛苦大家。

A 新的报价模板用起来怎么样？
B 比以前快，就是字体有点小。
C 打印出来正常的。
`);

const SYSTEMS = '支付网关 订单中心 库存同步 短信通道 对账任务 文件服务 登录服务 报表引擎'.split(
  ' ',
);

/** What the people on duty write, day and night: thousands of lines of which no two follow alike. */
export function onDuty(at: number, me: string): string {
  if (at % 200 === 100) return `@${me} 这条告警麻烦确认一下`;
  // Steps of 5 through 8 names share no factor, so eight lines in a row name eight different
  // systems: 0, 5, 2, 7 and so on.
  const system = SYSTEMS[(at * 5) % SYSTEMS.length] ?? '';
  // Stays from 120 to 999. As 7919 leaves 879 when divided by 880, the value falls by one per
  // line: 120 at 0, 999 at 1, 998 at 2.
  const value = 120 + ((at * 7919) % 880);
  const lines = [
    `${system} 延迟 ${value} ms，观察中`,
    `${system} 已恢复，持续 ${1 + (value % 19)} 分钟`,
    `${system} 今日第 ${1 + (value % 6)} 次告警，原因是上游超时`,
    `交接班：${system} 无遗留，备用节点 ${1 + (value % 4)} 台在线`,
    `${system} 磁盘 ${60 + (value % 35)}%，已清理日志`,
    `On call here. ${system}: all green, ${value} requests per second.`,
    `工单 ${4000 + at} 已转给 ${system} 负责人`,
  ];
  // Neighbours can get the same sentence: 0 and 1 both choose the first. They still differ,
  // because the system has changed, and with it the value: 120 ms, then 999 ms.
  return lines[(at * 3 + (value % 5)) % lines.length] ?? '';
}
