import { toString as toText } from 'lodash-es';

/** The values of a list from outside, as texts; none when it is no list. */
export const texts = (value: unknown): string[] => (Array.isArray(value) ? value.map(toText) : []);
