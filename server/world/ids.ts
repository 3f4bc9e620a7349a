/**
 * Ids are unsigned 64-bit numbers as decimal texts: the cloud in bits 44 to 59, the instance that
 * gave the id out in bits 36 to 43, and a running number below.
 */
export function cloudId(cloud: number, running: number, instance = 1): string {
  return String((BigInt(cloud) << 44n) | (BigInt(instance) << 36n) | BigInt(running));
}

export function compareIds(left: string, right: string): number {
  const difference = toBig(left) - toBig(right);
  return difference < 0n ? -1 : difference > 0n ? 1 : 0;
}

function toBig(id: string): bigint {
  return /^\d+$/.test(id) ? BigInt(id) : 0n;
}

/** Message ids rise with time and never repeat, whatever the clock does. */
export class MessageIds {
  #last = 0n;

  next(seconds: number): string {
    const wanted = BigInt(seconds) << 24n;
    this.#last = wanted > this.#last ? wanted : this.#last + 1n;
    return String(this.#last);
  }
}
