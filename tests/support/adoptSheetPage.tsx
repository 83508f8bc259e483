// No screen of the application opens the adopt sheet, so this page has a button that does.
import '../../src/app/styles.css';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { QueryClientRoot } from '#core/query/QueryClientRoot.tsx';
import { ShellUiStore } from '#shell/shellUiStore.ts';
import { AdoptSheetHost } from '../../src/app/AdoptSheetHost.tsx';

createRoot(document.body.appendChild(document.createElement('main'))).render(
  <QueryClientRoot>
    <BrowserRouter>
      <button type="button" onClick={() => ShellUiStore.getState().setAdoptSheetOpen(true)}>
        Open
      </button>
      <AdoptSheetHost />
    </BrowserRouter>
  </QueryClientRoot>,
);
