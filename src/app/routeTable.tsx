import { Navigate, type RouteObject } from 'react-router';
import type { Page } from './lazyPage.tsx';

/** Every path and the page it shows. The most specific path wins, whatever the order. */
export type RouteTable = Readonly<Record<string, Page>>;

export const redirect = (to: string): Page =>
  function Redirect() {
    return <Navigate to={to} replace />;
  };

export const toRouteObjects = (pages: RouteTable): RouteObject[] =>
  Object.entries(pages).map(([path, Page]) => ({ path, element: <Page /> }));
