import { BrowserRouter } from 'react-router';
import { QueryClientRoot } from '#core/query/QueryClientRoot.tsx';
import { preloadFirstScreen } from './preloadPages.ts';
import { RootRoutes } from './RootRoutes.tsx';
import { ThemeApplier } from './ThemeApplier.tsx';

preloadFirstScreen();

export default function AppRoot() {
  return (
    <QueryClientRoot>
      <ThemeApplier>
        <BrowserRouter>
          <RootRoutes />
        </BrowserRouter>
      </ThemeApplier>
    </QueryClientRoot>
  );
}
