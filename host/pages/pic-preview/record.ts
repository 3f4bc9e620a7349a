/** What the viewer shows, as the main page's picture opener describes it. */
interface PictureRecord {
  url: string;
  /** "loading" while the opener still looks for the address of the full picture. */
  status: string;
  isMultiple: boolean;
  isFirstImg: boolean;
  isLastImg: boolean;
  /** Counts openings. Paging, and the full picture after the small one, belong to the same. */
  opening: number;
}

export const NO_PICTURE: PictureRecord = {
  url: '',
  status: 'loading',
  isMultiple: true,
  isFirstImg: false,
  isLastImg: false,
  opening: 0,
};

/** The record with the fields that the host's answer carries; nothing when that is no record. */
export function merged(record: PictureRecord, answer: unknown): PictureRecord | undefined {
  if (typeof answer !== 'object' || answer === null) return undefined;
  const isField = ([name, value]: [string, unknown]) =>
    name in record && typeof value === typeof record[name as keyof PictureRecord];
  return { ...record, ...Object.fromEntries(Object.entries(answer).filter(isField)) };
}
