import type { QueryClient } from '@tanstack/react-query';
import type { RealtimeSocketClient } from './socket.ts';

/** What every group of realtime handlers is given. */
export interface RealtimeHandlerContext {
  ws: RealtimeSocketClient;
  queryClient: QueryClient;
  /** Asks for a fresh badge summary; calls within a short time share one request. */
  debouncedBadgeInvalidate: () => void;
}
