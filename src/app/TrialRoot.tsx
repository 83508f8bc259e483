import { Suspense } from 'react';
import { BrowserRouter } from 'react-router';
import { LoadingView } from './LoadingView.tsx';
import { publicPages } from './routes.tsx';

/** The trial page of character creation, without the application around it. */
export default function TrialRoot() {
  const Page = publicPages['/_test/create-character-ia'];
  return (
    <BrowserRouter>
      <Suspense fallback={<LoadingView />}>{Page && <Page />}</Suspense>
    </BrowserRouter>
  );
}
