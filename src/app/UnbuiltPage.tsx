import { useLocation } from 'react-router';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { resolveRouteMeta } from '#shell/navigation/routeRegistry.ts';

/** Stands for a part of a screen that has not been built yet. */
const UnbuiltPart = ({ name }: { name: string }) => (
  <div className="grid h-full min-h-60 place-content-center gap-1 p-6 text-center" data-testid="unbuilt-page">
    <p className="text-md font-medium">{name}</p>
    <p className="text-2sm text-muted">这个页面还在建造中 · This page is still being built</p>
  </div>
);

/** Stands for a whole page, with the way back that every page has which was opened from another one. */
export function UnbuiltPage({ name }: { name: string }) {
  const { kind, title, header } = resolveRouteMeta(useLocation().pathname);
  if (kind !== 'stack' && kind !== 'modal') return <UnbuiltPart name={name} />;
  return (
    <StackPage title={title || name} showDesktopHeader={header === 'none'}>
      <UnbuiltPart name={name} />
    </StackPage>
  );
}
