import { msgBox as en } from '../../../varnet/texts/en.json';
import { msgBox as zh } from '../../../varnet/texts/zh.json';
import { speaker } from '../speaker';

export const { speak } = speaker<keyof typeof zh>({ zh, en });
