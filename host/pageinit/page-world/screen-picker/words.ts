/*
 * Chooses the picker's texts: English for exactly `en`, otherwise Chinese.
 */
import { screenPicker as en } from '../../../../words/en.json';
import { screenPicker as zh } from '../../../../words/zh.json';

export type PickerWords = typeof zh;

export const pickerWords = (language: unknown): PickerWords => (language === 'en' ? en : zh);
