import { BrowserRouter } from 'react-router';
import { RootRoutes } from './RootRoutes.tsx';

export default function AppRoot() {
  return (
    <BrowserRouter>
      <RootRoutes />
    </BrowserRouter>
  );
}
