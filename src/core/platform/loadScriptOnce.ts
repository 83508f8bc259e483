import { loadOnce } from '#core/lib/async.ts';

/** Returns a function that runs somebody else's script in the page, once. After a failure its next call tries again. */
export const loadScriptOnce = (address: string, failure: string): (() => Promise<void>) =>
  loadOnce(
    () =>
      new Promise((done, fail) => {
        const script = document.createElement('script');
        script.async = true;
        script.src = address;
        script.addEventListener('load', () => done());
        script.addEventListener('error', () => fail(new Error(failure)));
        document.head.append(script);
      }),
  );
