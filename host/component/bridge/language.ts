import { deployedLanguage } from '../../config';
import { isLanguage, type Language, language, speak } from '../../language';
import type { MainLogic } from '../../main-logic';
import type { LocalSetting } from '../setting';
import { fields } from '../util/read';
import { operations, type Sent } from './operations';

const KEY = 'Language';

/** What the main page spoke last, until the deployment changes its own: from then on that holds for both. */
export function recallLanguage(settings: LocalSetting): void {
  const { spoken, deployed } = fields(settings.get(KEY));
  const known = deployed === deployedLanguage ? spoken : undefined;
  const code = [known, deployedLanguage].find(isLanguage);
  if (code) speak(code);
}

export function languageOperations(main: MainLogic) {
  return operations({
    /** The main page tells what it speaks, and the host speaks it too, also at its next start. */
    setLanguage(data: Sent<string>): void {
      if (!isLanguage(data)) return;
      main.localSetting.set(KEY, { spoken: data, deployed: deployedLanguage });
      speak(data);
    },
    getLanguage: (): Language => language(),
  });
}
