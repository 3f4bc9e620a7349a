import { Monitor } from 'relvo/monitor';

export type Texts = Record<string, string>;

/** The texts of one kind of component. All its instances share them, so what one is given holds for all. */
export class LangTable {
  readonly _monitor = new Monitor();
  readonly #keys: ReadonlySet<string>;
  #data: Texts;

  constructor(texts: Texts) {
    this.#data = { ...texts };
    this.#keys = new Set(Object.keys(texts));
    for (const key of this.#keys) Object.defineProperty(this, key, { get: () => this.#data[key] });
  }

  get data(): Texts {
    return this.#data;
  }

  /** Lays texts over the present ones and draws the components anew. */
  set data(texts: Texts | undefined) {
    this.merge(texts);
    this._monitor.go();
  }

  merge(texts: Texts | undefined): void {
    if (texts) this.#data = { ...this.#data, ...texts };
  }

  /** Knows only the keys that the table began with. */
  text(key: string): string | undefined {
    return this.#keys.has(key) ? this.#data[key] : undefined;
  }
}
