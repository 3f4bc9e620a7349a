import { resolve } from 'node:path';
import { readProgram } from './run-program';

/** Unpacks an archive, unless an entry could land outside the folder. */
export async function unzip(zipPath: string, targetPath: string): Promise<void> {
  if (!targetPath) throw new Error('There is no folder to unpack into');
  const zip = resolve(zipPath);
  const names = await run(['-Z1', zip]);
  const stray = names.find((name) => /^[\\/]|^\w:|(^|[\\/])\.\.([\\/]|$)/.test(name));
  if (stray) throw new Error(`This entry leads out of the folder: ${stray}`);
  // The long listing begins each line with the kind of the entry.
  if ((await run(['-Z', zip])).some((line) => line.startsWith('l'))) {
    throw new Error('The archive holds links');
  }
  await run(['-o', zip, '-d', resolve(targetPath)]);
}

/** Without any locale, as a desktop's menu may start us, the program would spell out names in Chinese. */
function locale(): NodeJS.ProcessEnv {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  return LC_ALL || LC_CTYPE || LANG ? {} : { LC_CTYPE: 'C.UTF-8' };
}

async function run(args: string[]): Promise<string[]> {
  const { code, text } = await readProgram('unzip', args, locale());
  if (code !== 0) throw new Error(text.trim() || `unzip ended with code ${code}`);
  return text.split('\n');
}
