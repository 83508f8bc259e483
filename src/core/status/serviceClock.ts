const DAY_MS = 24 * 60 * 60_000;

/** How far the service's clock is ahead, in ms: the clocks of many devices are minutes off. */
let lead = 0;

/** Takes the present time of the service. Without one, or with one in another unit, the device's own clock counts. */
export function noteServiceTime(time: unknown): void {
  const found = Number(time) - Date.now();
  lead = Math.abs(found) < DAY_MS ? found : 0;
}

/** The time by the service's clock, which stamps the messages. */
export const serviceNow = (): number => Date.now() + lead;

/** What is made from now on has this time or a later one: some services tell whole seconds. */
export const earliestNewTime = (): number => Math.floor(serviceNow() / 1000) * 1000;

/** How long ago something was, in whole units. Each is NaN for what is no time. */
export function timeSince(time: string | number | null | undefined): Record<'minutes' | 'hours' | 'days', number> {
  const minutes = Math.floor((serviceNow() - new Date(time ?? NaN).getTime()) / 60_000);
  return { minutes, hours: Math.floor(minutes / 60), days: Math.floor(minutes / (24 * 60)) };
}
