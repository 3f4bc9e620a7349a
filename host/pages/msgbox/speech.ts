/*
 * Gives the message box its words in Chinese and English.
 */
import { msgBox as en } from '../../../words/en.json';
import { msgBox as zh } from '../../../words/zh.json';
import { speaker } from '../speaker';

export const { speak } = speaker<keyof typeof zh>({ zh, en });
