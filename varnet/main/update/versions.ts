const partsOf = (version: string): number[] => version.split('.').map((part) => Number(part) || 0);

/** Compares part by part: "2.10.0" is newer than "2.9.9", and "2.3" the same as "2.3.0". */
export function isNewer(version: string, than: string): boolean {
  const [ours, theirs] = [partsOf(version), partsOf(than)];
  const length = Math.max(ours.length, theirs.length);
  const at = Array.from({ length }, (_, part) => part).find(
    (part) => (ours[part] ?? 0) !== (theirs[part] ?? 0),
  );
  return at !== undefined && (ours[at] ?? 0) > (theirs[at] ?? 0);
}

interface Build {
  version: string;
  /** Seconds since 1970; 0 where nobody noted it. */
  time: number;
}

/** A version can be built again: then the later one counts, as far as both say when that was. */
export function isNewerBuild(offered: Build, running: Build): boolean {
  if (offered.version !== running.version) return isNewer(offered.version, running.version);
  return offered.time !== 0 && running.time !== 0 && offered.time > running.time;
}
