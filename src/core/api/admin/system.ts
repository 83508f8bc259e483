import { numberOrNull, optionalNumber, text } from '#core/lib/read.ts';
import { listOf, recordOrNull, shape } from '#core/lib/shape.ts';

export interface HealthComponent {
  /** "healthy", "warning" or "error". */
  status: string;
  latency_ms?: number;
  slow_agents?: number;
  connections?: number;
}

const readComponent = recordOrNull<HealthComponent>(
  shape({ status: text, latency_ms: optionalNumber, slow_agents: optionalNumber, connections: optionalNumber }),
);

export const readSystemHealth = shape({
  /** "healthy" or "degraded"; any other word means unhealthy. */
  status: text,
  uptime_seconds: numberOrNull,
  components: shape({
    api_gateway: readComponent,
    database: readComponent,
    agent_loop: readComponent,
    websocket: readComponent,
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
