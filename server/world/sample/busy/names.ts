/**
 * Makes up names for a busy sample firm: people by their number, and titles of group chats put
 * together from customers, departments and teams. Nothing here is random, so the same count gives
 * the same list again. Surnames are picked by index from this string, so each must be a single
 * UTF-16 unit.
 */
const SURNAMES =
  '王李张刘陈杨黄赵吴周徐孙马朱胡郭何林罗高郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆范汪廖石金韦贾夏付方邹熊白孟秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严覃武戴莫孔向汤';
const GIVEN =
  '浩然 子轩 雨桐 欣怡 俊杰 晓东 丽娜 建国 文博 思远 佳琪 志强 婷婷 海涛 雪梅 明辉 若曦 天宇 晨曦 国栋 静怡 嘉豪 梦瑶 立新 云鹏 可欣 泽宇 秀英 振华 诗涵 永康 艳红 子墨 春燕 少华 一鸣 慧敏 景行 语嫣 大鹏 知行 安琪 宏伟 芷若 书航 清扬 培元 依诺 卓群 念慈'.split(
    ' ',
  );
const ABROAD =
  'Hannah Schmidt|Tom Hill|Linda Green|Rafael Costa|Ingrid Larsen|Owen Price|Aisha Khan|Marek Nowak|Sofia Rossi|Jonas Vogel|Grace Lee|Peter Novak|Chloé Martin|Diego Alvarez|Nora Lind|Samuel Okafor|Yuki Mori|Elena Petrova|Max Bauer|Isla Murray|Kofi Mensah|Laura Weiss|Henrik Dahl|Ana Sousa|Victor Lang|Ruth Adler|Omar Haddad|Julia Brandt|Niall Byrne|Priya Shah'.split(
    '|',
  );

interface Name {
  name: string;
  enName: string;
}

/** So many different names, every eighth from abroad. */
export function names(count: number): Name[] {
  return Array.from({ length: count }, (_, at) => {
    // The 30 foreign names go to 5, 13, 21 and so on up to 237; from 245 on the lookup gives
    // undefined and a Chinese name is made instead.
    const abroad = at % 8 === 5 ? ABROAD[Math.floor(at / 8)] : undefined;
    if (abroad) return { name: abroad, enName: abroad };
    // Steps without a common divisor go through all pairs before one comes again.
    const surname = SURNAMES[(at * 37) % SURNAMES.length];
    // Without the shift by one after every 50 people, given names would come again in the same
    // order. Number 1 takes surname 37 and given name 17: 蒋天宇.
    const given = GIVEN[(at * 17 + Math.floor(at / 50)) % GIVEN.length];
    return { name: `${surname}${given}`, enName: '' };
  });
}

export const DEPTS =
  '集团办公室 财务部 人力资源部 法务部 信息技术部 采购部 华北区 华东区 华南区 西南区 International 客户服务部 质量管理部 物流中心'.split(
    ' ',
  );

export const TITLES = ['经理', '主管', '专员', '工程师', '顾问', 'Manager', 'Specialist'];

const CUSTOMERS =
  '海蓝银行 北辰电力 云岭航空 东湾港务 青禾农业 金桥地产 三江水务 新程物流 白桦医疗 远山矿业 Nordlicht Alder&Co Meridian 南屏酒店 启明教育 和风食品 长河重工 Baltic-Lines 星火传媒 安平保险'.split(
    ' ',
  );
const TOPICS = ['项目对接', '售后支持', '合同与付款', '上线保障', '周会'];
const TEAMS =
  '班车拼车 咖啡团购 读书会 跑步打卡 新人入职 年会筹备 二手交易 摄影爱好者 孩子作业互助 办公用品申领 差旅报销答疑 消防演练 食堂意见 Language-Exchange 停车位登记 志愿者 周五电影 植物认养 健康讲座 Board-Games'.split(
    ' ',
  );

export function groupNames(): string[] {
  // 20 customers by 5 topics, 14 departments and 20 teams make 134 names. TEAMS is split at
  // spaces, so a hyphen there stands for a space.
  return [
    ...CUSTOMERS.flatMap((customer) => TOPICS.map((topic) => `${customer} ${topic}`)),
    ...DEPTS.map((dept) => `${dept}通知`),
    ...TEAMS.map((team) => team.replace('-', ' ')),
  ];
}
