import { spawnSync } from 'node:child_process';

/** Whether programs read names as Unicode. Where a locale isn't installed, they read ASCII, whatever it is called. */
function isUnicode(env: NodeJS.ProcessEnv): boolean {
  const { error, stdout, stderr } = spawnSync('locale', ['charmap'], { env, encoding: 'utf8' });
  // Systems without the program know no other letters.
  return error !== undefined || (/utf-?8/i.test(stdout) && !stderr);
}

/**
 * Where the system's letters aren't Unicode, Chromium can't read the names of files and folders such as "张三", and
 * reaches no server when its profile lies there. The environment for it says Unicode, and keeps the user's language.
 */
export function withUnicode(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  if (process.platform !== 'linux' || isUnicode(env)) return env;
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = env;
  return { ...env, LC_ALL: 'C.UTF-8', LANGUAGE: LANGUAGE || LC_ALL || LC_MESSAGES || LANG };
}
