let isKey = false;
const note = (value: boolean) => () => {
  isKey = value;
};
document.addEventListener('keydown', note(true), true);
document.addEventListener('pointerdown', note(false), true);

/** Whether the user is at the keyboard: then what opens shows at once where the keys stand. */
export const lastInputWasKey = (): boolean => isKey;
