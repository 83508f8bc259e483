import { Suspense } from 'react';
import { BrowserRouter } from 'react-router';
import { RouteLoadingFallback } from './RouteLoadingFallback.tsx';
import { publicPages } from './routes.tsx';

/** The trial page of character creation, without the application around it. */
export default function TrialRoot() {
  const Page = publicPages['/_test/create-character-ia'];
  return (
    <BrowserRouter>
      <Suspense fallback={<RouteLoadingFallback />}>{Page && <Page />}</Suspense>
    </BrowserRouter>
  );
}
