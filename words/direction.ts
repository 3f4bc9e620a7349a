const MARKS = /[\u202A-\u202E\u2066-\u2069]/g;

/**
 * A name without marks for the reading direction: with them it turns the text around it, and a program
 * called "exe.txt" backwards reads like a text.
 */
export const straight = (name: string): string => name.replace(MARKS, '');
