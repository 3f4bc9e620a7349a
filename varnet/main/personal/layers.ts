/** The card lies at 8000; what it opens has to lie above it. */
export const DIALOG_LAYER = 8002;
export const MENU_LAYER = 8020;
export const QUESTION_LAYER = 9010;
