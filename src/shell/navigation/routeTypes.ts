import type { FixedPath, RoutePattern } from './paths.ts';

/** flow and admin pages stand outside the main shell; a primary page is a tab root; stack and modal pages lie above. */
export type RouteKind = 'flow' | 'admin' | 'primary' | 'stack' | 'modal';

/** What a desktop shows above the page: nothing (the page has a header of its own), its title, or title and logout. */
type DesktopHeader = 'none' | 'title' | 'logout';

export interface RouteMeta {
  id: string;
  kind: RouteKind;
  /** Nesting under the tab root. */
  depth: number;
  /** Chinese in both languages; empty when the path has none. */
  title: string;
  /** Where "back" leads when there is no history. */
  fallbackPath?: string;
  header: DesktopHeader;
  match: (pathname: string) => boolean;
}

export interface RouteRow extends Pick<RouteMeta, 'id' | 'kind' | 'depth' | 'title'> {
  /** The routes that the row describes, spelt as in the route table. */
  routes?: RoutePattern[];
  /** Only for paths that are not exactly a route: ":name" stands for one segment, a final "*" for any rest. */
  patterns?: string[];
  /** The worlds have a place in the registry, but no pages. */
  fallbackPath?: FixedPath | '/my-worlds';
  /** Unless given, "none" for a primary page and "title" for any other. */
  header?: DesktopHeader;
}
