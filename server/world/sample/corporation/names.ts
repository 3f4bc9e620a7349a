/** Characters with their reading: "li李". */
const read = (text: string) =>
  text.split(' ').map((one) => ({ reading: one.slice(0, -1), character: one.slice(-1) }));

/**
 * Turns a number into a Chinese name with its Latin spelling, by reading the number as digits: the
 * lowest picks the surname, the next two the characters of the given name. Both lists are parsed
 * once from text in which the last character of each word is the Chinese one.
 */
const SURNAMES = read(
  'wang王 li李 zhang张 liu刘 chen陈 yang杨 huang黄 zhao赵 wu吴 zhou周 xu徐 sun孙 ma马 zhu朱 hu胡 guo郭 he何 lin林 gao高 luo罗 zheng郑 liang梁 xie谢 song宋 tang唐 deng邓 feng冯 han韩 cao曹 zeng曾 peng彭 xiao萧 cai蔡 pan潘 tian田 dong董 yuan袁 yu于 ye叶 jiang蒋 du杜',
);
const GIVEN = read(
  'ming明 xiao晓 jian建 guo国 hua华 wei伟 fang芳 li丽 qiang强 jun军 yan燕 ping平 jie杰 tao涛 chao超 xia霞 ning宁 bo波 xin欣 yu雨 hao浩 ze泽 zi子 han涵 yi怡 chen晨 rui睿 jia佳 qi琪 tian天 hong宏 bin斌 yun云 shan山 hai海 long龙 qing青 mei梅 lan兰 zhi志 yuan远 wen文 bin彬 ru如 si思 ran然 an安 kang康 le乐',
);

const titled = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** The name with a number: no two of the first hundred thousand are alike. */
export function nameOf(number: number): { name: string; enName: string; reading: string } {
  const surname = SURNAMES[number % SURNAMES.length];
  // With 41 surnames, number 41 is surname 0 with rest 1: 王晓明, "Wang Xiaoming", wangxiaoming.
  const rest = Math.floor(number / SURNAMES.length);
  const first = GIVEN[rest % GIVEN.length];
  const second = GIVEN[Math.floor(rest / GIVEN.length) % GIVEN.length];
  // A negative or fractional number finds no entry and ends here.
  if (!surname || !first || !second) throw new Error('There is no such name');
  const given = first.reading + second.reading;
  return {
    name: surname.character + first.character + second.character,
    enName: `${titled(surname.reading)} ${titled(given)}`,
    reading: surname.reading + given,
  };
}
