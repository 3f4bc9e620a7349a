import type AmrDecoder from 'benz-amr-recorder';
import { promptFetch } from '../../../shared/answers/prompt-fetch';
import { wait } from '../../../shared/answers/wait';
import { importModule } from '../../../shared/page';

type Decoder = Pick<AmrDecoder, 'decodeAMRAsync'>;

const SAMPLES_PER_SECOND = 8000;
/** The library says nothing of a recording that it can't read. */
const DECODING_MS = 30_000;

let library: Promise<Decoder> | undefined;

async function load(): Promise<Decoder> {
  const Library = await importModule('amr');
  if (typeof Library !== 'function') throw new Error('The module has no decoder');
  return Reflect.construct(Library, []) as Decoder;
}

/** Loaded with the first voice that needs it, once for the page. */
async function decoder(): Promise<Decoder> {
  library ??= load();
  try {
    return await library;
  } catch (error) {
    library = undefined;
    throw error;
  }
}

/** One channel of 16 bits, which every browser plays. */
function wave(samples: Float32Array): Blob {
  const size = samples.length * 2;
  const head = new DataView(new ArrayBuffer(44));
  const name = (at: number, letters: string) => {
    for (const [index, letter] of [...letters].entries()) {
      head.setUint8(at + index, letter.charCodeAt(0));
    }
  };
  name(0, 'RIFF');
  head.setUint32(4, 36 + size, true);
  name(8, 'WAVEfmt ');
  head.setUint32(16, 16, true);
  head.setUint16(20, 1, true);
  head.setUint16(22, 1, true);
  head.setUint32(24, SAMPLES_PER_SECOND, true);
  head.setUint32(28, SAMPLES_PER_SECOND * 2, true);
  head.setUint16(32, 2, true);
  head.setUint16(34, 16, true);
  name(36, 'data');
  head.setUint32(40, size, true);
  const data = Int16Array.from(samples, (sample) => Math.max(-1, Math.min(1, sample)) * 0x7fff);
  return new Blob([head, data], { type: 'audio/wav' });
}

/**
 * Phones record in a format that browsers can't play. Rejects with the reason, as the user may read it.
 * The library would play it, too, but loses its place when it is paused and started again at once.
 */
export async function waveOfAmr(address: string): Promise<Blob> {
  const amr = await decoder().catch(() => Promise.reject('AMR解码异常'));
  try {
    const recording = await promptFetch(address);
    if (!recording.ok) throw new Error(`The recording isn't there: ${recording.status}`);
    const bytes = new Uint8Array(await recording.arrayBuffer());
    const samples = await Promise.race([amr.decodeAMRAsync(bytes), wait(DECODING_MS)]);
    if (!samples?.length) throw new Error('The recording is empty');
    return wave(samples);
  } catch (error) {
    console.warn(error);
    return Promise.reject('AMR音频解码失败');
  }
}
