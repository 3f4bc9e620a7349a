/**
 * After this many tries the answer counts, even if news has overtaken it again. Only what that news
 * was about is old then.
 */
const MOST_TRIES = 3;

/** Whether news has come since: of the thing at all, or of one part of it. */
export type IsOld = (part?: string) => boolean;

/**
 * For what changes by news as well as by answers: an answer that was asked for before some news is older. The
 * news of each thing counts by itself, such as that of a group; its parts are fields, or the entries of a list.
 */
export function freshAnswers() {
  let count = 0;
  /** By thing and part, which news was the last; without a part, the last of all. */
  const newest = new Map<string, Map<string | undefined, number>>();

  function mark(): (thing: string) => IsOld {
    const start = count;
    return (thing) => (part) => (newest.get(thing)?.get(part) ?? 0) > start;
  }
  const since = (thing = ''): IsOld => mark()(thing);

  return {
    since,
    /** Like `since`, for requests whose things are only known from the answer. */
    mark,

    /**
     * Notes news of a thing. Name its parts only if the store already has their new values:
     * otherwise only another answer can tell them.
     */
    onNews(parts: string | readonly string[] = [], thing = ''): void {
      count += 1;
      const turns = newest.get(thing) ?? new Map<string | undefined, number>();
      newest.set(thing, turns);
      for (const part of [undefined, ...[parts].flat()]) turns.set(part, count);
    },

    /** Asks again when some news has overtaken the answer. */
    async ask<Answer>(
      request: () => Promise<Answer>,
      thing = '',
    ): Promise<{ answer: Answer; isOld: IsOld }> {
      for (let tries = 1; ; tries += 1) {
        const isOld = since(thing);
        const answer = await request();
        if (!isOld() || tries === MOST_TRIES) return { answer, isOld };
      }
    },
  };
}

export type FreshAnswers = ReturnType<typeof freshAnswers>;

/** The list of an answer, with what is known here in place of all that news has changed. What is new comes first. */
export function exceptNews<Entry>(
  told: readonly Entry[],
  known: readonly Entry[],
  idOf: (entry: Entry) => string,
  isOld: IsOld,
): Entry[] {
  const newer = new Map<string, Entry>();
  for (const entry of known) if (isOld(idOf(entry))) newer.set(idOf(entry), entry);
  const inPlace = told.flatMap((entry) => {
    const id = idOf(entry);
    if (!isOld(id)) return entry;
    const now = newer.get(id);
    newer.delete(id);
    return now ?? [];
  });
  return [...newer.values(), ...inPlace];
}
