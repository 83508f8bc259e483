import type { Query } from '#core/lib/path.ts';
import { unlessAll } from '../frame/data/adminQuery.ts';

export const DASHBOARD_USER_PAGE_SIZE = 20;
export const DASHBOARD_METRIC_PAGE_SIZE = 20;

export function parseDashboardNumber(value: string | null, fallback: number): number {
  const parsed = value ? Number(value) : NaN;
  return Number.isFinite(parsed) && parsed >= 0 ? parsed : fallback;
}

/** The URL is the only place where the dashboard keeps its filters. */
export function readDashboardFilters(params: URLSearchParams) {
  const optional = (name: string) => params.get(name) || undefined;
  const choice = (name: string) => params.get(name) || 'all';
  return {
    days: parseDashboardNumber(params.get('days'), 7),
    from: optional('from'),
    to: optional('to'),
    q: optional('q'),
    platform: choice('platform'),
    onboardingStatus: choice('onboardingStatus'),
    accountStatus: choice('accountStatus'),
    activeSegment: choice('activeSegment'),
    channelId: choice('channelId'),
    inviteCode: optional('inviteCode'),
    limit: DASHBOARD_USER_PAGE_SIZE,
    offset: parseDashboardNumber(params.get('offset'), 0),
  };
}

export type DashboardFilters = ReturnType<typeof readDashboardFilters>;

export const applyDashboardFilters = (query: Query, filters: DashboardFilters): Query => ({
  ...query,
  ...filters,
  days: filters.days || undefined,
  platform: unlessAll(filters.platform),
  onboardingStatus: unlessAll(filters.onboardingStatus),
  accountStatus: unlessAll(filters.accountStatus),
  activeSegment: unlessAll(filters.activeSegment),
  channelId: unlessAll(filters.channelId),
});

export const offsetOfPage = (page: number, pageSize: number): number => (Math.max(1, page) - 1) * pageSize;
