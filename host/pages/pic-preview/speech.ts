/*
 * Binds one speaker to the viewer's word packs, so that its modules share one language.
 */
import { picViewer as en } from '../../../words/en.json';
import { picViewer as zh } from '../../../words/zh.json';
import { speaker } from '../speaker';

export type Word = keyof typeof zh;

export const { say, mark, speak } = speaker<Word>({ zh, en });
