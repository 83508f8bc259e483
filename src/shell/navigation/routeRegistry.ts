import { routeRows } from './routeRows.ts';
import type { RouteMeta, RouteRow } from './routeTypes.ts';

const toRegExpSource = (pattern: string) => pattern.replace(/:\w+/g, '[^/]+').replace('*', '.*');

function toRouteMeta({ routes = [], patterns = [], header, ...row }: RouteRow): RouteMeta {
  const accepted = new RegExp(`^(${[...routes, ...patterns].map(toRegExpSource).join('|')})$`);
  return {
    ...row,
    header: header ?? (row.kind === 'primary' ? 'none' : 'title'),
    match: (pathname) => accepted.test(pathname),
  };
}

export const ROUTE_REGISTRY: readonly RouteMeta[] = routeRows.map(toRouteMeta);

/** Pages without a row: most bring a header of their own to the desktop. */
const unknownRoute: RouteMeta = {
  id: 'unknown',
  kind: 'stack',
  depth: 1,
  title: '',
  header: 'none',
  match: () => true,
};

export const resolveRouteMeta = (pathname: string): RouteMeta =>
  ROUTE_REGISTRY.find((route) => route.match(pathname)) ?? unknownRoute;
