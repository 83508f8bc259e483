import { serviceNow } from '#core/status/serviceClock.ts';

const HOUR_MS = 3_600_000;

/** For how long characters can be muted. */
export const muteOptions = [
  { key: '1h', label: '静音 1 小时', until: () => serviceNow() + HOUR_MS },
  { key: 'today', label: '静音今天', until: () => new Date(serviceNow()).setHours(23, 59, 59, 999) },
  { key: '3d', label: '静音 3 天', until: () => serviceNow() + 72 * HOUR_MS },
] as const;
