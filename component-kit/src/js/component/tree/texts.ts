/*
 * Keeps the words of the pickers in one shared table and looks them up by key.
 */
import { LangTable } from '../../helpers/lang-table';

/** The texts of all pickers of the page. */
export const table = new LangTable({
  searchPlaceholder: '搜索',
  selectedTitle: '已选',
  bottomBtnOk: '确定',
  bottomBtnCancel: '取消',
  maxPrompt: '超过可选最大值($0)',
  loadingText: '数据加载中',
  deleteAll: '删除全部',
  searchResult: '查找结果',
  searchNull: '没有查找到数据',
  chosen: '已选择 $0 项',
  clear: '清空',
  clearSearch: '清空',
  remove: '移除',
  close: '关闭',
  noMatch: '没有匹配的结果',
  robot: '数字人',
  contact: '联系人',
});

/**
 * Gives an empty text where the table has none, so callers can split it unchecked.
 */
export const word = (key: string): string => table.text(key) ?? '';
