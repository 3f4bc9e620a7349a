/** The key that was pressed last, or nothing when the pointer was used since. */
let lastKey: string | undefined;
const note = ({ key }: { key?: string }) => {
  lastKey = key;
};
document.addEventListener('keydown', note, true);
document.addEventListener('pointerdown', () => note({}), true);

/** Whether the user is at the keyboard: then what opens shows at once where the keys stand. */
export const lastInputWasKey = (): boolean => lastKey !== undefined;

/** Whether the user himself moves the focus from place to place. */
export const lastInputWasTab = (): boolean => lastKey === 'Tab';
