import { table } from '../../values/read';
import { appCard } from './app-card';
import { file } from './file';
import { image } from './image';
import type { MessageKind } from './kind';
import { link } from './link';
import { location } from './location';
import { mergedRecord } from './merged-record';
import { miniApp } from './mini-app';
import { mixed } from './mixed';
import { nameCard } from './name-card';
import { placeholders, unknown } from './placeholders';
import { quote } from './quote';
import { strongNotice } from './strong-notice';
import { text } from './text';
import { tip } from './tip';
import { video } from './video';
import { voice } from './voice';

export { notPlatformSupport } from './app-card';
export type { FileContent } from './file';
export type { ImageContent } from './image';
export type { MessageKind, MessageOffer, Outgoing, Receipt, SummaryOptions } from './kind';
export type { LinkContent } from './link';
export type { MixedPart } from './mixed';

/**
 * Every kind of message by its name, in the order of the filters that searches have. What it looks like
 * and how it is written stand beside the other bubbles and send tools.
 */
export const kinds = {
  text,
  file,
  image,
  mixed,
  video,
  voice,
  link,
  location,
  miniApp,
  mergedRecord,
  appCard,
  quote,
  nameCard,
  strongNotice,
  tip,
  ...placeholders,
};

export const messageKinds: readonly MessageKind[] = Object.values(kinds);

/** The types of messages that a search for pictures finds. */
export const pictureTypes = messageKinds
  .filter(({ hasPictures }) => hasPictures)
  .map(({ type }) => type);

type ShownKind = Exclude<keyof typeof kinds, keyof typeof placeholders>;

/** Takes something for each kind that is shown, and hands it out by the type code of a message. */
export function byType<Value>(values: Record<ShownKind, Value>): Readonly<Record<string, Value>> {
  const named: Readonly<Record<string, Value>> = values;
  const entries = Object.entries(kinds).flatMap(([name, { type }]) => {
    const value = named[name];
    return value === undefined ? [] : [[type, value] as const];
  });
  return table(Object.fromEntries(entries));
}

const known = table(Object.fromEntries(messageKinds.map((kind) => [kind.type, kind])));

/** What is known of a message by its type code. What isn't has a kind too, whose name says so. */
export const kindOf = (type = ''): MessageKind => known[type] ?? unknown;
