import { Skeleton } from '#shell/ui/Skeleton.tsx';

/** An avatar beside a name and a second line, while they load. */
export const IdentityPlaceholder = () => (
  <div className="grid grid-cols-[80px_1fr] items-center gap-4">
    <Skeleton height="h-20" className="rounded-full" />
    <Skeleton count={2} height="h-5" width="80%" />
  </div>
);

export const ActionsPlaceholder = () => (
  <div className="grid grid-cols-2 gap-3">
    <Skeleton height="h-12" className="rounded-xl" />
    <Skeleton height="h-12" className="rounded-xl" />
  </div>
);
