let isMouseInUse = false;
const noteInput = (event: Event) => {
  isMouseInUse = 'pointerType' in event && event.pointerType === 'mouse';
};
for (const type of ['pointerdown', 'keydown']) window.addEventListener(type, noteInput, { capture: true });

/**
 * Whether a text box that a press has opened may take the focus. Not after a key, whose user is somewhere in the page,
 * nor after a touch, as the keyboard would cover the page, nor from another text box.
 */
export const mayTakeFocus = (): boolean =>
  isMouseInUse && !document.activeElement?.matches('input, textarea, [contenteditable]');
