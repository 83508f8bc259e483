import { type ComponentType, useState } from 'react';

/**
 * For an overlay with hooks and state of its own: until it is first opened, it costs its page nothing. Afterwards it
 * stays mounted, so that it can fade out and what it has begun goes on.
 */
export function mountOnOpen<P extends { isOpen: boolean }>(Overlay: ComponentType<P>) {
  return function MountOnOpen(props: P) {
    const [wasOpened, setWasOpened] = useState(props.isOpen);
    if (props.isOpen && !wasOpened) setWasOpened(true);
    return wasOpened && <Overlay {...props} />;
  };
}
