import { language } from './start';
import './index.css';
import { createRoot } from 'react-dom/client';
import { table as pickerTexts } from '../component-kit/src/js/component/tree/texts';
import { getText, setLang } from '../varnet/shared/lang';
import type { Specimen } from './entry';

const words = (zh: string, en: string): string => (language === 'en' ? en : zh);

/** Draws every specimen; the build hands them over. */
export async function showGallery(specimens: Specimen[]): Promise<void> {
  await setLang(language);
  pickerTexts.data = getText('treeNode', {});
  const place = document.createElement('main');
  document.body.append(place);
  createRoot(place).render(
    <>
      <nav className="gallery-head">
        <a href="?zh">中文</a>
        <a href="?en">English</a>
      </nav>
      <div className="gallery">
        {specimens.map(({ title, wide, Show }) => (
          <section key={title[1]} className={wide ? 'wide' : undefined} aria-label={title[1]}>
            <h2>{words(...title)}</h2>
            <Show words={words} />
          </section>
        ))}
      </div>
    </>,
  );
}
