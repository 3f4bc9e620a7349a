const CHINESE = {
  title: '选择共享内容',
  all: '全部',
  none: '没有可以共享的屏幕或窗口',
  cancel: '取消',
  confirm: '确定',
  close: '关闭',
};

const ENGLISH: typeof CHINESE = {
  title: 'Choose what to share',
  all: 'All',
  none: 'There is no screen or window to share',
  cancel: 'Cancel',
  confirm: 'OK',
  close: 'Close',
};

/** The client's own pages have the look's variables, with the user's theme. */
export const isOwnPage = (): boolean =>
  getComputedStyle(document.documentElement).getPropertyValue('--raised') !== '';

/** In the user's language, which only the client's own pages know. */
export const pickerWords = (): typeof CHINESE =>
  isOwnPage() && document.documentElement.lang === 'en' ? ENGLISH : CHINESE;
