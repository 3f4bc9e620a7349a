import { screenPicker as en } from '../../../../varnet/texts/en.json';
import { screenPicker as zh } from '../../../../varnet/texts/zh.json';

export type PickerWords = typeof zh;

export const pickerWords = (language: unknown): PickerWords => (language === 'en' ? en : zh);
