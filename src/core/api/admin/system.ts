import { numberOrNull, optionalNumber, text } from '#core/lib/read.ts';
import { listOf, recordOrNull, shape } from '#core/lib/shape.ts';

const readComponent = shape({
  /** "healthy", "warning" or "error". */
  status: text,
  latency_ms: optionalNumber,
  slow_agents: optionalNumber,
  connections: optionalNumber,
});
export type HealthComponent = ReturnType<typeof readComponent>;

export const readSystemHealth = shape({
  /** "healthy" or "degraded"; any other word means unhealthy. */
  status: text,
  uptime_seconds: numberOrNull,
  components: shape({
    api_gateway: recordOrNull(readComponent),
    database: recordOrNull(readComponent),
    agent_loop: recordOrNull(readComponent),
    websocket: recordOrNull(readComponent),
  }),
});
export type SystemHealthReport = ReturnType<typeof readSystemHealth>;

const readQueue = shape({
  name: text,
  waiting: numberOrNull,
  active: numberOrNull,
  delayed: numberOrNull,
  failed: numberOrNull,
  completed: numberOrNull,
});
export type QueueStatus = ReturnType<typeof readQueue>;
export type QueueCount = Exclude<keyof QueueStatus, 'name'>;

export const readQueueStatus = shape({ queues: listOf(readQueue), redis: shape({ mode: text, status: text }) });
export type QueueStatusReport = ReturnType<typeof readQueueStatus>;
