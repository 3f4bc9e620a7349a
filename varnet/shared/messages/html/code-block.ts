import { Colours } from './colours';
import { decodeHTML, encodeHTML } from './escape';

/** Each block is a frame of its own: a page with thousands of them stands still. */
const MOST_BLOCKS = 30;

/** The code blocks of one text. */
export class CodeBlocks {
  #count = 0;
  readonly #colours = new Colours();

  /** Some of their colours come later. */
  get isWaiting(): boolean {
    return this.#colours.isWaiting;
  }

  /** The HTML of what stands between three back-quotes, itself escaped before. What is too much stays as written. */
  toHtml(content: string): string | undefined {
    this.#count += 1;
    if (content === '' || this.#count > MOST_BLOCKS) return undefined;
    const language = /^(\w+)\n/.exec(content)?.[1] ?? '';
    const code = decodeHTML(language ? content.slice(language.length + 1) : content)
      .replace(/^\n|\n$/, '')
      .replaceAll('&#34;', '"')
      .replaceAll('&#39;', "'");
    const start = `<span class="cb-delimiter sta">\`\`\`<i>${language}</i></span>`;
    const end = '<span class="cb-delimiter">```</span>';
    const coloured = this.#colours.of(code, language) ?? encodeHTML(code);
    return `<pre class="code-block">${start}${coloured}${end}</pre>`;
  }
}
