const isUnicode = (locale = ''): boolean => /utf-?8/i.test(locale);

/**
 * Where the system's letters aren't Unicode, Chromium can't read the names of folders such as "张三", and reaches no
 * server when its profile lies there. The environment for it says Unicode, and keeps the user's language.
 */
export function withUnicode(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const { LC_ALL, LC_CTYPE, LANG } = env;
  if (process.platform !== 'linux' || isUnicode(LC_ALL || LC_CTYPE || LANG)) return env;
  return { ...env, LC_ALL: '', LANG: LC_ALL || LANG, LC_CTYPE: 'C.UTF-8' };
}
