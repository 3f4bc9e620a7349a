/**
 * The emoji that come with the client, in the order of their pictures from number 101 on. Two names of
 * one picture stand together.
 */
const SETS = {
  a: `微笑1 大笑1 可爱 得意1 色1 发呆1 笑哭1 调皮1 憨笑 认真 开心 疑问1 睡 流口水 流泪1 悠闲 么么哒
抱抱 挤眼1 吐舌头 期待 尴尬1 皱眉 不理你 流汗 难过 惊讶 晕1 可怜 抓狂 亲亲1 财迷1 囧 生病1 闭嘴
撒谎 白眼 难受 思考 发怒1 郁闷 不开心 生气1 发脾气 撇嘴 享受 叹气 哀 委屈1 惊呆了 冷汗 歪头 天使
恶魔 握手1 OK1 真棒 力量 送花 星星 太阳1 灯泡 绿茶 啤酒1 美酒 果汁 咖啡 蛋糕1 礼物 干杯 庆贺
蝴蝶结 汽球 风铃 奖杯 红心 万圣节 圣诞树 圣诞老人 彩虹伞 下雨 雪花 雪人 便便`,
  b: `微笑 亲亲 色 惊呆 得意 流泪 捂脸 笑哭 困 害怕 挤眼 打哈欠 吃瓜 财迷 兴奋 疑问 爱心 心碎 NO YES
OK 强 弱 握手 呕吐 沉思 晕 衰 骷髅 冷漠 尴尬 抠鼻 坏笑 委屈 鄙视 发怒 调皮 大笑 发呆 生气 害羞
嘘 睡眠 蛋糕 猪 拥抱 太阳 月亮 玫瑰 魅惑 红唇 生病 抱拳 加油 拜托 擦汗 暗中窥视 打脸 保佑/合十
鼓掌 啤酒 奶茶 庆祝 烧香 电脑 相机 邮件 地铁 高铁 自行车 飞机 汽车 +1 DONE GET 收到 狗头 666
裂开 皱眉1 掩面哭泣 偷偷看 比耶 感谢 机智 崇拜 欢呼 NO1 YES1 苦涩 天呐 Emm 敲木鱼 尬笑 打哈欠1
不知道啊 敬礼 加油1 敲打 宕机 -1 加个鸡腿`,
};

const pictures = (set: string, names: string): [name: string, path: string][] =>
  names
    .split(/\s/)
    .flatMap((entry, at) =>
      entry.split('/').map((name): [string, string] => [name, `${set}/${101 + at}`]),
    );

/** Each emoji's name, and where its picture lies. */
export const emo2Url: ReadonlyMap<string, string> = new Map(
  Object.entries(SETS).flatMap(([set, names]) => pictures(set, names)),
);

/** What a message can be answered with. The first six are always at hand, and stand in the list again. */
export const REPLY_TIPS: readonly string[] =
  `DONE 强 +1 OK 收到 抱拳 微笑 亲亲 色 惊呆 得意 流泪 捂脸 笑哭 困 害怕 挤眼 打哈欠 吃瓜 财迷 兴奋
疑问 加油 呕吐 沉思 暗中窥视 晕 衰 骷髅 冷漠 尴尬 擦汗 抠鼻 委屈 拜托 鄙视 发怒 打脸 坏笑 调皮
大笑 发呆 生气 害羞 嘘 GET 收到 狗头 666 裂开 皱眉1 掩面哭泣 感谢 比耶 机智 欢呼 崇拜 偷偷看 Emm
苦涩 天呐 敲木鱼 尬笑 打哈欠1 不知道啊 敬礼 睡眠 生病 强 弱 鼓掌 抱拳 握手 YES OK 合十 爱心 心碎
蛋糕 猪 拥抱 太阳 月亮 玫瑰 相机 电脑 认真 撒谎 便便 邮件 啤酒 奶茶 庆祝 高铁 飞机 地铁 汽车
自行车 +1 DONE YES1 NO1 宕机 敲打 加油1 加个鸡腿 -1`.split(/\s/);
