let pointerType = '';
let wasMouseClick = false;
const options = { capture: true };
window.addEventListener('pointerdown', (press) => (pointerType = press.pointerType), options);
// A click that a key has made counts no presses. Keys that come later don't matter: somebody may be typing already.
window.addEventListener('click', ({ detail }) => (wasMouseClick = detail > 0 && pointerType === 'mouse'), options);

/**
 * Whether a text box that a click has opened may take the focus. Not after a click by keyboard, whose user goes on from
 * there, nor after a touch, as the keyboard would cover the page, nor from another text box.
 */
export const mayTakeFocus = (): boolean =>
  wasMouseClick && !document.activeElement?.matches('input, textarea, [contenteditable]');
