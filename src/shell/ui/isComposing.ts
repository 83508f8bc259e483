/**
 * Whether a key press is for an input method, like the Enter that ends a Chinese word. Safari tells so only by the old key
 * code.
 */
export const isComposing = (event: KeyboardEvent): boolean => event.isComposing || event.keyCode === 229;
