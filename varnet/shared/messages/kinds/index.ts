import { table } from '../../read';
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
export type { MessageKind, MessageOffer, Outgoing, SummaryOptions } from './kind';
export type { LinkContent } from './link';
export type { MixedPart } from './mixed';

/**
 * Every kind of message by its name. What it looks like and how it is written stand beside the other
 * bubbles and send tools, under the same type.
 */
export const kinds = {
  text,
  image,
  voice,
  video,
  location,
  link,
  nameCard,
  tip,
  appCard,
  file,
  quote,
  strongNotice,
  mergedRecord,
  miniApp,
  mixed,
  ...placeholders,
};

export const messageKinds: readonly MessageKind[] = Object.values(kinds);

const byType = table(Object.fromEntries(messageKinds.map((kind) => [kind.type, kind])));

/** What is known of a message by its type code. What isn't has a kind too, whose name says so. */
export const kindOf = (type = ''): MessageKind => byType[type] ?? unknown;
