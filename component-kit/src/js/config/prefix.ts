/** Class names of the kit begin with one of these; screens rely on them. */
export const prefix = 'kv';
export const prefixModal = 'kv-modal';
export const prefixInput = 'kv-input';
export const prefixButton = 'kv-button';
export const prefixIcon = 'kv-icon';
export const prefixMessage = 'kv-message';
export const prefixTree = 'kv-tree';
export const prefixLoading = 'kv-loading';
export const prefixCheckbox = 'kv-checkbox';
export const prefixScrollbar = 'kv-scrollbar';
export const prefixWatermark = 'kv-watermark';
export const prefixDatePicker = 'kv-datePicker';
export const prefixCalendar = 'kv-calendar';
export const prefixDropdown = 'kv-dropdown';
export const prefixMenu = 'kv-menu';
export const prefixFloating = 'kv-floating';
