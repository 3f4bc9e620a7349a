import { pull, remove } from 'lodash-es';

/** A file that is up waits no longer for those before it: photos mustn't wait for a film. */
const PATIENCE_MS = 10_000;

interface Place {
  /** There once the upload has ended. */
  leave?(): void;
}

/** The uploads of each name that began together, as long as others can join them. */
const lines = new Map<string, Place[]>();

function lineOf(name: string): Place[] {
  const known = lines.get(name);
  if (known) return known;
  const line: Place[] = [];
  lines.set(name, line);
  setTimeout(() => lines.delete(name), PATIENCE_MS);
  return line;
}

function advance(line: Place[]): void {
  while (line[0]?.leave) line.shift()?.leave?.();
}

/**
 * Sends what is uploaded, but behind what began its upload before it under the same name. Answers nothing after a failed
 * upload.
 */
export async function sendInLine<Uploaded, Answer>(
  name: string,
  upload: Promise<Uploaded | undefined>,
  send: (uploaded: Uploaded) => Promise<Answer>,
): Promise<Answer | undefined> {
  const line = lineOf(name);
  const place: Place = {};
  line.push(place);
  const uploaded = await upload;
  if (uploaded === undefined) {
    pull(line, place);
    advance(line);
    return undefined;
  }
  // The others may have left without it.
  if (!line.includes(place)) return send(uploaded);
  return new Promise((resolve) => {
    const timer = setTimeout(() => {
      const own = line.indexOf(place);
      remove(line, (other, at) => at < own && !other.leave);
      advance(line);
    }, PATIENCE_MS);
    place.leave = () => {
      clearTimeout(timer);
      resolve(send(uploaded));
    };
    advance(line);
  });
}
