import dayjs from 'dayjs';

const DAYS = ['日', '一', '二', '三', '四', '五', '六'];
const MONTHS = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十', '十一', '十二'];

// The page's dates speak Chinese. The library's own "zh-cn" would begin the week on Monday.
dayjs.locale(
  {
    name: 'zh-cn',
    weekStart: 0,
    weekdays: DAYS.map((day) => `星期${day}`),
    weekdaysShort: DAYS.map((day) => `周${day}`),
    weekdaysMin: DAYS,
    months: MONTHS.map((month) => `${month}月`),
    monthsShort: MONTHS.map((_, index) => `${index + 1}月`),
    ordinal: (count) => `${count}日`,
    formats: {},
    relativeTime: {},
  },
  undefined,
  false,
);
