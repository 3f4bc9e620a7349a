import type { AudioPlayer } from './audio-player';

type Player = Pick<AudioPlayer, 'isAmr' | 'end' | 'getStatus'>;

/** All that makes a sound on the page. One voice plays at a time. */
class VoicePlayers {
  readonly #list = new Map<string, Player>();
  #current = '';

  /** Keys of voices end in "_" and the id of their file. */
  add(key: string, player: Player): void {
    this.#list.set(key, player);
  }

  delete(key: string): boolean {
    return this.#list.delete(key);
  }

  get(key: string): Player | undefined {
    return this.#list.get(key);
  }

  /** To be called before a voice starts: ends the one before it. */
  play(key: string): void {
    const last = this.#current;
    this.#current = key;
    const player = key === last ? undefined : this.#list.get(last);
    if (player?.isAmr || player?.getStatus('playing')) player.end();
  }

  getCurrent(): string {
    return this.#current;
  }

  /** Whether somebody listens to a voice, who wants to hear nothing else. */
  isPlaying(): boolean {
    return this.#list.get(this.#current)?.getStatus('playing') === true;
  }

  /** Ends a voice wherever it plays, as when its message is deleted. */
  endByMid(mid?: string): void {
    if (!mid) return;
    for (const [key, player] of this.#list) if (key.endsWith(`_${mid}`)) player.end();
  }
}

export const voicePlayers = new VoicePlayers();
