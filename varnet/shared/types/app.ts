/**
 * An app's data; only `id` is required, and `unknown` fields need checking.
 */
export interface AppRecord {
  id: string;
  key?: string;
  createTime?: string;
  avatar?: string;
  url?: string;
  type?: string;
  name?: string;
  channel_apps?: unknown;
  channel_config?: unknown;
  extendType?: string;
  menuConfig?: unknown;
}
