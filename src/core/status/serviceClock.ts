/** How far the service's clock is ahead, in ms: the clocks of many devices are minutes off. */
let lead = 0;

export function noteServiceTime(time: number): void {
  lead = time - Date.now();
}

/** The time by the service's clock, which stamps the messages. */
export const serviceNow = (): number => Date.now() + lead;
