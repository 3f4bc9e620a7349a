import settings from '../../../settings.json';
import { asset } from '../page/public-path';
import { local } from '../page/storage';

export const KEY = 'Language';
const DEPLOYED_KEY = 'LanguageOfDeployment';
export const DEFAULT = 'zh';

const isDeploymentKnown = (): boolean =>
  (local.get(DEPLOYED_KEY, true) ?? DEFAULT) === settings.language;

/**
 * The stored language, whether the user chose it or an earlier start noted it, until the deployment
 * changes its own: from then on that one holds.
 */
export function firstLanguage(): string {
  return (isDeploymentKnown() && local.get<string>(KEY, true)) || settings.language;
}

/** From now on the language that is stored counts again. */
export function noteDeployed(): void {
  if (!isDeploymentKnown()) local.set(DEPLOYED_KEY, settings.language, true);
}

/** Where the words of a language lie. */
export const packAddress = (language: string, folder = 'lang'): string =>
  asset(`${folder}/${language}.js?${window.fedBuildDate ?? ''}`);
