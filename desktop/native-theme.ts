import { Emitter } from './emitter';

type Source = Electron.NativeTheme['themeSource'];

/** The colour scheme that the pages' queries follow; "system" leaves it to the browser. */
class NativeTheme extends Emitter implements Pick<Electron.NativeTheme, 'themeSource'> {
  #source: Source = 'system';

  get themeSource(): Source {
    return this.#source;
  }

  set themeSource(source: Source) {
    if (this.#source === source) return;
    this.#source = source;
    this.emit('updated');
  }
}

export const nativeTheme = new NativeTheme();
