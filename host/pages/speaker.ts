const PLACES = {
  text: 'textContent',
  title: 'title',
  label: 'ariaLabel',
} as const;

/** `data-text="save"` in the markup: the element's text is the word "save", in the client's language. */
type Place = keyof typeof PLACES;

const places = Object.entries(PLACES);

/** What a page says, in the languages of the client. Its markup says nothing until it is told to speak one. */
export function speaker<Word extends string>(packs: {
  zh: Record<Word, string>;
  en: Record<Word, string>;
}) {
  let words = packs.zh;
  const isWord = (name: string): name is Word => Object.hasOwn(words, name);

  return {
    say: (word: Word): string => words[word],

    /** Gives the element a word that follows the language. */
    mark<Marked extends HTMLElement>(element: Marked, place: Place, word: Word): Marked {
      element.dataset[place] = word;
      element[PLACES[place]] = words[word];
      return element;
    },

    /** Changes the words that stand on the page already. */
    speak(language: string): void {
      words = language === 'en' ? packs.en : packs.zh;
      document.documentElement.lang = language === 'en' ? 'en' : 'zh-CN';
      for (const [place, property] of places) {
        for (const element of document.querySelectorAll<HTMLElement>(`[data-${place}]`)) {
          const word = element.dataset[place] ?? '';
          if (isWord(word)) element[property] = words[word];
        }
      }
    },
  };
}

/** Writes what is the same in all languages where a word may have stood. */
export function write(element: HTMLElement, text: string): void {
  delete element.dataset.text;
  element.textContent = text;
}
