import { getAccessToken } from '#core/session/tokens.ts';

interface AnalyticsEvent {
  event: string;
  properties?: Readonly<Record<string, unknown>>;
  path: string;
  timestamp: string;
}

const ANALYTICS_FLUSH_DELAY_MS = 500;
const ANALYTICS_FLUSH_THRESHOLD = 10;
const ANALYTICS_BATCH_SIZE = 50;
// On the page's own origin, wherever the API stands.
const route = '/api/v1/analytics/track';

const analyticsQueue: AnalyticsEvent[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;

/** Reports what the user did. Costs the caller nothing and never fails. */
export function trackEvent(event: string, properties?: Readonly<Record<string, unknown>>): void {
  const path = typeof window === 'undefined' ? '/' : window.location.pathname;
  analyticsQueue.push({ event, properties, path, timestamp: new Date().toISOString() });
  if (analyticsQueue.length >= ANALYTICS_FLUSH_THRESHOLD) return flushAnalytics();
  timer ??= setTimeout(() => {
    timer = undefined;
    flushAnalytics();
  }, ANALYTICS_FLUSH_DELAY_MS);
}

const takeBatch = () => JSON.stringify({ events: analyticsQueue.splice(0, ANALYTICS_BATCH_SIZE) });

function flushAnalytics(): void {
  if (!analyticsQueue.length) return;
  const token = getAccessToken();
  const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) };
  fetch(route, { method: 'POST', headers, body: takeBatch() }).catch(() => {});
}

function flushAnalyticsOnUnload(): void {
  if (!analyticsQueue.length) return;
  const body = takeBatch();
  if ('sendBeacon' in navigator) {
    navigator.sendBeacon(route, new Blob([body], { type: 'application/json' }));
    return;
  }
  try {
    const request = new XMLHttpRequest();
    request.open('POST', route, false);
    request.setRequestHeader('Content-Type', 'application/json');
    request.send(body);
  } catch {
    // The page is being closed: a failure can't be reported any more.
  }
}

globalThis.window?.addEventListener('beforeunload', flushAnalyticsOnUnload);
