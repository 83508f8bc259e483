import { expect, it, vi } from 'vitest';
import { sleep } from '#core/lib/async.ts';
import { render } from '#core/testing/render.ts';
import { addNativeBackButtonListener, dispatchNativeBackRequest, useNativeBackRequest } from './backButton.ts';

it('the back button is a page’s own matter while the page says so', async () => {
  const goBack = vi.fn<() => void>();
  const Page = ({ isEnabled }: { isEnabled: boolean }) => {
    useNativeBackRequest(goBack, isEnabled);
    return null;
  };
  expect(dispatchNativeBackRequest()).toBe(true);
  await render(<Page isEnabled={false} />);
  expect(dispatchNativeBackRequest()).toBe(true);
  await render(<Page isEnabled />);
  expect(dispatchNativeBackRequest()).toBe(false);
  expect(goBack).toHaveBeenCalledOnce();
});

it('a listener that the shell registers too late is removed all the same', async () => {
  const remove = vi.fn<() => void>();
  const addListener = () => sleep(10).then(() => ({ remove }));
  vi.stubGlobal('VeskShell', { Plugins: { App: { addListener } } });
  const stop = addNativeBackButtonListener(() => {});
  stop();
  expect(remove).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(remove).toHaveBeenCalledOnce());
});
