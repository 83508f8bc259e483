// The trace drawer without the console's layout and without a router.
import '../../src/app/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { LlmTraceDetailDrawer } from '#admin/frame/traces/LlmTraceDetailDrawer.tsx';
import { queryClient } from '#core/query/client.ts';

/**
 * Null means closed. The drawer stays mounted throughout, so choosing "second" after "first"
 * changes its traceId in place instead of starting a new drawer.
 */
function TracePage() {
  const [traceId, setTraceId] = useState<string | null>(null);
  return (
    <main>
      {['first', 'second'].map((id) => (
        <button key={id} type="button" onClick={() => setTraceId(id)}>
          {id}
        </button>
      ))}
      <LlmTraceDetailDrawer traceId={traceId} isOpen={traceId !== null} onClose={() => setTraceId(null)} />
    </main>
  );
}

// The script creates its own root element, so the host document needs nothing but a body. The
// provider sits above TracePage to give the queries beneath it their client.
createRoot(document.body.appendChild(document.createElement('div'))).render(
  <QueryClientProvider client={queryClient}>
    <TracePage />
  </QueryClientProvider>,
);
