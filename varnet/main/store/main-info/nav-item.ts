/** One entry of the navigation column. A change makes another record of it. */
export interface NavItem {
  key: string;
  title: string;
  /** Icon of a built-in item; the organisation's apps bring a picture instead. */
  iconType?: string;
  logo_url?: string;
  mark: number;
  showBadge?: boolean;
  /** The badge is a dot and counts nothing. */
  isRedDot?: boolean;
  /** How the organisation shows what is to do in its app. */
  show_todo_num?: unknown;
  /** Built-in items: false keeps the item off the column. */
  show?: boolean;
  /** Built-in items: only an app that stands for it keeps it off the column. */
  isReplaced?: boolean;
  /** Items with a module: it has been asked to load. */
  init?: boolean;
  js?: string;
  app_id?: string;
  url?: string;
  /** The built-in item that this app stands for. */
  bindKey?: string | null;
  isVantryNsApp?: boolean;
  transParams?: Record<string, unknown>;
  open_type?: number;
  /** A click leads out of this window, or to an error: only the user's own click may do that. */
  leadsOut?: boolean;
  token_expire_minutes?: number;
  info?: AppInfo;
  onClick?: () => void;
  onDoubleClick?: () => void;
}

/** How the organisation describes one of its apps. */
export interface AppInfo {
  name?: string;
  desc?: string;
  type?: number;
  extend_type?: number;
  need_awake?: number;
  awake_mac?: string;
  windows_awake?: string;
  home_url?: string;
}
