import { QueryClientProvider } from '@tanstack/react-query';
import { type ReactNode, useEffect } from 'react';
import { queryClient } from './client.ts';
import { persistQueryCache } from './persistence.ts';

/** Gives the query cache to the screens and keeps its copy on the device. Start-up has restored it. */
export function QueryClientRoot({ children }: { children: ReactNode }) {
  useEffect(persistQueryCache, []);
  return <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>;
}
