/** Lets a row's subtitle wrap instead of being cut to one line. */
export const SETTINGS_ROW_WRAPPING_SUBTITLE = 'whitespace-normal leading-4';
