/*
 * Holds the texts of the date pickers and chooses between Chinese and English. The shared `table`
 * starts out Chinese, and the first picker drawn calls `followPageLanguage`, which merges English
 * into it if the page asks for that. The date formats are among the texts, so the choice also
 * decides how dates are written and read.
 */
import { page } from '../../config/page';
import { LangTable, type Texts } from '../../helpers/lang-table';

/**
 * The calendar spreads these beneath the data of the table, so a text that is absent there appears
 * in Chinese.
 */
export const chinese = {
  today: '今天',
  now: '此刻',
  backToToday: '返回今天',
  ok: '确定',
  timeSelect: '选择时间',
  dateSelect: '选择日期',
  weekSelect: '选择周',
  clear: '清除',
  month: '月',
  year: '年',
  previousMonth: '上个月 (翻页上键)',
  nextMonth: '下个月 (翻页下键)',
  monthSelect: '选择月份',
  yearSelect: '选择年份',
  decadeSelect: '选择年代',
  yearFormat: 'YYYY年',
  dayFormat: 'D日',
  dateFormat: 'YYYY年M月D日',
  dateTimeFormat: 'YYYY年M月D日 HH时mm分ss秒',
  previousYear: '上一年 (Control键加左方向键)',
  nextYear: '下一年 (Control键加右方向键)',
  previousDecade: '上一年代',
  nextDecade: '下一年代',
  previousCentury: '上一世纪',
  nextCentury: '下一世纪',
  inputPlaceholder: '请选择日期',
};

/** The texts of all date pickers of the page. */
export const table = new LangTable(chinese);

const english: Texts = {
  today: 'Today',
  now: 'Now',
  backToToday: 'Back to today',
  ok: 'OK',
  timeSelect: 'Choose a time',
  dateSelect: 'Choose a date',
  weekSelect: 'Choose a week',
  clear: 'Clear',
  month: 'Month',
  year: 'Year',
  previousMonth: 'Previous month (Page Up)',
  nextMonth: 'Next month (Page Down)',
  monthSelect: 'Choose a month',
  yearSelect: 'Choose a year',
  decadeSelect: 'Choose a decade',
  yearFormat: 'YYYY',
  dayFormat: 'D',
  dateFormat: 'MMM D, YYYY',
  dateTimeFormat: 'MMM D, YYYY HH:mm:ss',
  previousYear: 'Previous year (Ctrl + Left)',
  nextYear: 'Next year (Ctrl + Right)',
  previousDecade: 'Previous decade',
  nextDecade: 'Next decade',
  previousCentury: 'Previous century',
  nextCentury: 'Next century',
  inputPlaceholder: 'Choose a date',
};

/**
 * Without a `_zxLang`, or with any other language, the texts stay Chinese.
 */
const isEnglish = (): boolean => page._zxLang?.Language === 'en';

/** The date library's name of the page's language. */
export const language = (): string => (isEnglish() ? 'en' : 'zh-cn');

let begun = false;

/** The page's language is known only once its first picker is drawn. */
export function followPageLanguage(): void {
  // Merging again for a later picker would overwrite the texts that `lang` has changed in the
  // meantime.
  if (!begun && isEnglish()) table.merge(english);
  // Set for Chinese pages, too: the table doesn't follow a language that changes after the first
  // picker.
  begun = true;
}
