import { act, useState } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { render } from '#core/testing/render.ts';
import { dispatchNativeBackRequest } from '#shell/navigation/backButton.ts';
import { NATIVE_BACK_REQUEST_EVENT } from '#shell/navigation/backRequest.ts';
import { placePopover } from './AnchoredPopover.tsx';
import { CenterModal } from './CenterModal.tsx';
import { ImageLightbox } from './ImageLightbox.tsx';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const click = (selector: string) => act(() => find(selector)?.click());
const press = (key: string) =>
  act(() => {
    window.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));
  });

function Page({ onRowClick, onFocus }: { onRowClick: () => void; onFocus: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div onClick={onRowClick}>
      <button type="button" id="opener" onFocus={onFocus} onClick={() => setIsOpen(true)} />
      <CenterModal isOpen={isOpen} onClose={() => setIsOpen(false)}>
        <h2>重置会话？</h2>
      </CenterModal>
    </div>
  );
}

test('a dialog takes the focus, closes off the page, and gives both back', async () => {
  vi.useFakeTimers();
  const onRowClick = vi.fn();
  const onFocus = vi.fn();
  const page = await render(<Page onRowClick={onRowClick} onFocus={onFocus} />);
  find('#opener')?.focus();
  click('#opener');
  const dialog = find('[role=dialog]');
  expect(document.activeElement).toBe(dialog);
  expect(page.inert).toBe(true);
  expect(find(`[id="${dialog?.getAttribute('aria-labelledby')}"]`)?.textContent).toBe('重置会话？');

  click('h2');
  expect(onRowClick, 'the row under the dialog').toHaveBeenCalledTimes(1);
  click('.ui-overlay-backdrop');
  await Promise.resolve();
  expect(document.activeElement?.id).toBe('opener');
  expect(onFocus).toHaveBeenCalledTimes(2);
  expect(page.inert).toBe(false);
  expect(find('[role=dialog]'), 'on its way out').not.toBeNull();
  act(() => {
    vi.runAllTimers();
  });
  expect(find('[role=dialog]')).toBeNull();
  vi.useRealTimers();
});

test('the image viewer reacts to its keys while nothing lies above it', async () => {
  const close = vi.fn();
  const show = vi.fn();
  const images = ['a', 'b', 'c'].map((name) => ({ src: `/${name}.png`, alt: name }));
  const viewer = <ImageLightbox isOpen onClose={close} images={images} activeIndex={5} onActiveIndexChange={show} />;
  await render(<MemoryRouter>{viewer}</MemoryRouter>);
  expect(find('[data-testid=image-lightbox-image]')?.getAttribute('alt')).toBe('c');
  for (const key of ['ArrowLeft', 'ArrowRight', 'Escape']) press(key);
  expect(show.mock.calls).toEqual([[1], [2]]);
  expect(close).toHaveBeenCalledTimes(1);
  dispatchNativeBackRequest();
  expect(close).toHaveBeenCalledTimes(2);

  await render(<CenterModal isOpen>question</CenterModal>);
  press('Escape');
  expect(close).toHaveBeenCalledTimes(2);
});

test('a modal that is not dismissible stays at a click beside it, and closes at Back', async () => {
  const close = vi.fn();
  await render(<CenterModal isOpen isDismissible={false} onClose={close} />);
  click('.ui-overlay-backdrop');
  expect(close).not.toHaveBeenCalled();
  expect(dispatchNativeBackRequest()).toBe(false);
  expect(close).toHaveBeenCalledOnce();
});

test('the back button of a phone closes the topmost overlay before any page hears of it', async () => {
  const [lower, upper, page] = [vi.fn(), vi.fn(), vi.fn()];
  window.addEventListener(NATIVE_BACK_REQUEST_EVENT, page);
  await render(<CenterModal isOpen onClose={lower} />);
  await render(<CenterModal isOpen onClose={upper} />);
  expect(dispatchNativeBackRequest()).toBe(false);
  expect([lower, upper, page].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 0]);
  window.removeEventListener(NATIVE_BACK_REQUEST_EVENT, page);
});

test.each([
  { anchor: { left: 580, top: 500, width: 20 }, gives: { left: 224, bottom: 312, arrowLeft: 324 } },
  { anchor: { left: 0, top: 795, width: 20 }, gives: { left: 16, bottom: 20, arrowLeft: 20 } },
  { anchor: undefined, gives: { left: 120, bottom: 96, arrowLeft: 170 } },
])('a popover for $anchor', ({ anchor, gives }) => {
  expect(placePopover(anchor, 360, [600, 800])).toEqual(gives);
});
