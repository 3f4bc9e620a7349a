import { front } from 'component-kit/front';

/** Whether the user is at the keyboard: then what opens shows at once where the keys stand. */
export const lastInputWasKey = (): boolean => front.lastKey !== undefined;

/** Whether the user himself moves the focus from place to place. */
export const lastInputWasTab = (): boolean => front.lastKey === 'Tab';
