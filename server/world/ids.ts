/**
 * Ids are unsigned 64-bit numbers as decimal texts: the cloud in bits 44 to 59, the instance that
 * gave the id out in bits 36 to 43, and a running number below.
 */
export function cloudId(cloud: number, running: number, instance = 1): string {
  return String((BigInt(cloud) << 44n) | (BigInt(instance) << 36n) | BigInt(running));
}

export function compareIds(left: string, right: string): number {
  const difference = BigInt(left || '0') - BigInt(right || '0');
  return difference < 0n ? -1 : difference > 0n ? 1 : 0;
}
