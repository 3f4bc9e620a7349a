/*
 * Finds the replies that fit a message, for a robot or for a simulated colleague. The tables hold
 * patterns or kinds of messages with their answers, and answersTo goes through them from the
 * specific to the general. It keeps no state and returns the candidates only: choosing one, and
 * sending its parts, is left to the caller.
 */
import {
  CARD,
  FILE,
  IMAGE,
  LINK,
  LOCATION,
  MERGED,
  MINI_APP,
  MIXED,
  NAME_CARD,
  STRONG_NOTICE,
  VIDEO,
  VOICE,
} from '../world/body';

/** One to three messages, as people cut them. */
type Answer = string[];
/**
 * Both languages are required, so a topic can't lack answers in one of them. The numbers may
 * differ, as the lists aren't translations of each other line by line.
 */
type InBoth = { zh: Answer[]; en: Answer[] };

/** The first that fits counts. */
const TO_WORDS: [RegExp, InBoth][] = [
  [
    /早上好|早啊|^早[。！!]?$|你好|您好|在吗|在么|\bhi\b|\bhello\b|\bhey\b|good morning/i,
    {
      zh: [['在的，你说'], ['早！', '刚到工位，什么事？'], ['你好呀 🙂']],
      en: [['Hi! What can I do for you?'], ['Hey!', 'Just got a coffee. What’s up?']],
    },
  ],
  [
    /谢|辛苦|thank|\bthx\b/i,
    {
      zh: [['不客气'], ['小事 😄'], ['应该的']],
      en: [['You’re welcome!'], ['Any time 🙂'], ['No problem.']],
    },
  ],
  [
    /再见|拜拜|下班|晚安|\bbye\b|good night|see you/i,
    {
      zh: [['好，明天见'], ['早点休息 👋']],
      en: [['See you tomorrow!'], ['Bye 👋']],
    },
  ],
  [
    /会议|开会|评审|几点|什么时候|约|\bmeeting\b|\bwhen\b|schedule/i,
    {
      zh: [
        ['我看下日历', '下午四点以后都可以'],
        ['三点到四点我有个会，其他时间都行'],
        ['明天上午吧，十点？'],
      ],
      en: [
        ['Let me check my calendar.', 'Any time after four works for me.'],
        ['Tomorrow at ten?'],
      ],
    },
  ],
  [
    /报错|崩|打不开|失败|问题|\bbug\b|crash|broken|fail|error/i,
    {
      zh: [
        ['能复现吗？', '把日志发我一份，我看看'],
        ['我这边也试一下', '等我五分钟'],
        ['是不是昨天那个版本？升一下再看看'],
      ],
      en: [
        ['Can you reproduce it?', 'Please send me the log file.'],
        ['Let me try here.', 'Give me five minutes.'],
      ],
    },
  ],
  [
    /帮|麻烦|能不能|可以吗|行吗|\bcould you\b|\bcan you\b|please/i,
    {
      zh: [['可以，我这就看'], ['行', '弄好告诉你'], ['没问题，今天给你']],
      en: [['Sure, on it.'], ['Of course.', 'I’ll tell you when it’s done.']],
    },
  ],
  [/哈哈|😂|🤣|\blol\b|haha/i, { zh: [['哈哈哈哈'], ['笑死 😂']], en: [['😂'], ['Made my day!']] }],
  [
    /[?？]\s*$|吗|呢|怎么|为什么|what|why|how|where|who/i,
    {
      zh: [
        ['我也不太确定', '我问一下，有结论告诉你'],
        ['我记得文档里写过', '我找找，一会儿发你'],
        ['应该是的，我再确认一下'],
      ],
      en: [
        ['Good question.', 'I’ll ask around and tell you.'],
        ['I think so, but let me make sure.'],
      ],
    },
  ],
  [
    /^(好|好的|好嘞|行|收到|嗯+|ok|okay|done|yes|1|👌|👍)[。！!.\s]*$/i,
    { zh: [['👌'], ['好']], en: [['👍'], ['Great.']] },
  ],
];

/**
 * The last resort, for words that no pattern fits. They have to suit any statement, so they refer
 * to nothing in particular.
 */
const TO_OTHER_WORDS: InBoth = {
  zh: [
    ['收到'],
    ['好，我知道了'],
    ['有道理', '那就按你说的来'],
    ['嗯嗯，我先记下', '下午一起过一遍？'],
    ['可以，先这样'],
  ],
  en: [
    ['Got it.'],
    ['Makes sense.', 'Let’s do it your way.'],
    ['Noted, thanks!'],
    ['Okay. Shall we go through it together this afternoon?'],
  ],
};

/**
 * The key is the type of the message. A type that isn't listed here is judged by its words
 * instead.
 */
const TO_KINDS: Record<string, InBoth> = {
  [IMAGE]: {
    zh: [['这张不错 👍'], ['看到了', '左上角再留点空会更好'], ['哈哈，存了']],
    en: [['Nice one!'], ['I see it.', 'A little more space at the top, maybe?']],
  },
  [MIXED]: {
    zh: [['图文都看了，没问题'], ['清楚，就按图上的来']],
    en: [['Very clear, thank you.']],
  },
  [VOICE]: {
    zh: [['听到了，好'], ['在会上不方便听，我转成文字看看', '明白了']],
    en: [['Listened to it, all clear.']],
  },
  [VIDEO]: {
    zh: [['看完了，挺顺的'], ['收到，我晚点看']],
    en: [['Watched it. Looks smooth!']],
  },
  [LOCATION]: {
    zh: [['好，我导航过去'], ['不远，十分钟到']],
    en: [['On my way!'], ['Not far, ten minutes.']],
  },
  [LINK]: { zh: [['点开看了，有用']], en: [['Interesting, thanks for the link.']] },
  [NAME_CARD]: { zh: [['谢谢，我加他']], en: [['Thanks, I’ll get in touch.']] },
  [FILE]: {
    zh: [['收到，我看完回你'], ['下载了', '第二页我有个小问题，晚点说']],
    en: [['Got the file. I’ll read it today.'], ['Thanks!', 'One small remark on page two later.']],
  },
  [MERGED]: { zh: [['记录我看了，原来是这样']], en: [['Read it all. Now I see.']] },
  [MINI_APP]: { zh: [['好，我也订一个']], en: [['Handy, thanks.']] },
  [CARD]: { zh: [['看到了']], en: [['Seen it.']] },
  [STRONG_NOTICE]: { zh: [['看到了，马上处理']], en: [['On it right away!']] },
};

/** The robot answers what a newcomer may want to know. */
const ASSISTANT: [RegExp, Answer][] = [
  [/假|leave|holiday/i, ['您今年还有 6.5 天年假，其中 2 天将在年底过期。']],
  [/报销|expense/i, ['报销单 BX-0342 还缺一张出租车票，补上后两个工作日内付款。']],
  [/考勤|打卡|attendance/i, ['本月出勤 100%，没有缺卡记录。']],
  [/wifi|网络|network/i, ['办公区无线网络：Mingyuan-Office，用您的账号和密码登录。']],
  [/[a-z]{4}/i, ['I can tell you about your leave, your expenses and your attendance. Just ask!']],
];
const ASSISTANT_OTHERWISE = ['我可以查询年假、考勤和报销进度，比如问我：“我还有几天年假？”'];

/**
 * The "u" flag is needed for \p. There is no "g" flag, with which `test` would remember its
 * position between calls.
 */
const HAN = /\p{Script=Han}/u;

interface Asked {
  type: string;
  words: string;
  /** The name of who answers: people from abroad answer in English. */
  answerer: string;
  /**
   * For a bot only the words count; the type and the name are ignored.
   */
  isBot: boolean;
}

/** The answers that fit a message, of which one is given. */
export function answersTo({ type, words, answerer, isBot }: Asked): Answer[] {
  if (isBot) {
    // The order of ASSISTANT matters: its last pattern fits any four Latin letters in a row.
    // "wifi" would fit it as well, and gets the answer about the network only because that entry
    // comes earlier.
    const found = ASSISTANT.find(([pattern]) => pattern.test(words));
    // The list has a single answer, so a caller that picks one from it has no choice to make.
    return [found?.[1] ?? ASSISTANT_OTHERWISE];
  }
  // A person whose name has no Chinese characters answers in English, even to "你好". Others follow
  // the message: "hello" gets English, while "ok", "👍" or "1" get Chinese, as they have no three
  // Latin letters in a row.
  const isChinese = HAN.test(answerer) && (HAN.test(words) || !/[a-z]{3}/i.test(words));
  // The kind of the message goes before its words, and among the patterns the first match wins.
  // "你好，几点开会？" counts as a greeting, not as a meeting. The broad pattern for questions therefore
  // stands behind the topics: "能不能帮我？" is to be taken as a request. Trimming matters for patterns
  // tied to the beginning, since " ok" would miss its entry.
  const fitting =
    TO_KINDS[type] ??
    TO_WORDS.find(([pattern]) => pattern.test(words.trim()))?.[1] ??
    TO_OTHER_WORDS;
  return fitting[isChinese ? 'zh' : 'en'];
}
