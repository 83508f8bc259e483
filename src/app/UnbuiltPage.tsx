import type { Page } from './lazyPage.tsx';

/** Stands in the route table for a page that has not been built yet. */
export function unbuilt(name: string): Page {
  return function UnbuiltPage() {
    return (
      <div className="grid h-full min-h-60 place-content-center gap-1 p-6 text-center" data-testid="unbuilt-page">
        <p className="text-md font-medium">{name}</p>
        <p className="text-2sm text-muted">这个页面还在建造中 · This page is still being built</p>
      </div>
    );
  };
}
