import { useSearchParams } from 'react-router';
import { ADMIN_ENTITY_PARAM } from '../entities/surfaceParams.ts';
import { AdminDrawerStack } from './AdminDrawerStack.tsx';
import { AdminEntitySurface } from './AdminEntitySurface.tsx';

export function AdminEntityDrawers() {
  const [params] = useSearchParams();
  return (
    <>
      <AdminEntitySurface />
      {/* The drawer that opened last lies on top: the stack opens anew when history brings a surface. */}
      <AdminDrawerStack key={String(params.has(ADMIN_ENTITY_PARAM))} />
    </>
  );
}
