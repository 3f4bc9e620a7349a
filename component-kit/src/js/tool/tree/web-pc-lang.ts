/*
 * Holds the default texts in one shared table, which a picker can merge its own into.
 */
import { LangTable } from '../../helpers/lang-table';

/** The texts of all data sources. */
export const table = new LangTable({
  searchNull: '暂无搜索结果',
  organisation: '组织架构',
  myDept: '我的部门',
  myGroup: '我的群聊',
  searchGroupUser: '群成员',
  myAdminGroup: '我管理的群',
  myJoinGroup: '我加入的群',
  cloudUser: '外部联系人',
  smallCloudUser: '联系人',
  smallCloudGroup: '外部',
  people: '联系人',
  otherCorps: '其他组织',
  groups: '群聊',
  deptGroup: '部门',
  publicGroup: '公开',
});

/**
 * An unknown key gives an empty text, never undefined.
 */
export const word = (key: string): string => table.text(key) ?? '';
