import { picViewer as en } from '../../../varnet/texts/en.json';
import { picViewer as zh } from '../../../varnet/texts/zh.json';
import { speaker } from '../speaker';

export type Word = keyof typeof zh;

export const { say, mark, speak } = speaker<Word>({ zh, en });
