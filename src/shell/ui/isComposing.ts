/**
 * Whether a key goes to an input method, as the Enter that ends the writing of a Chinese word. Safari says so only by the
 * old key code.
 */
export const isComposing = (event: KeyboardEvent): boolean => event.isComposing || event.keyCode === 229;
