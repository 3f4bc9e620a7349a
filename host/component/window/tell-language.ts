import { language, onLanguageChange } from '../../language';
import type { Page } from '../../types';
import { tellPage } from './tell-page';

/** Lets a small page of ours speak as the client does, from before it shows. */
export function tellLanguage(page: Page): void {
  const tell = () => tellPage(page, 'languageChange', language());
  page.on('dom-ready', tell);
  page.once('destroyed', onLanguageChange(tell));
}
