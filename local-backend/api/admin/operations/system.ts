import { setImmediate } from 'node:timers/promises';
import type { HealthComponent, QueueStatus, QueueStatusReport, SystemHealthReport } from '#core/api/admin/system.ts';
import { jobs, queueNames, type Job } from '../../../records/jobs.ts';
import { traces } from '../../../records/traces.ts';
import { now } from '../../../server/context.ts';
import { countConnections } from '../../../server/hub.ts';
import { staffRoutes } from '../../../server/router.ts';
import { probeStore } from '../../../server/transaction.ts';

const SLOW_PROBE_MS = 250;
const SLOW_CALL_MS = 60_000;

async function measure(probe: () => unknown): Promise<HealthComponent> {
  const start = performance.now();
  try {
    await probe();
  } catch {
    return { status: 'error' };
  }
  const elapsed = Math.round(performance.now() - start);
  return { status: elapsed < SLOW_PROBE_MS ? 'healthy' : 'warning', latency_ms: elapsed };
}

function agentLoopHealth(): HealthComponent {
  const slow = traces
    .all()
    .filter(({ status, startedAt }) => status === 'running' && now() - Date.parse(startedAt) > SLOW_CALL_MS);
  return { status: slow.length ? 'warning' : 'healthy', slow_agents: slow.length };
}

function overallStatus(components: readonly HealthComponent[]): string {
  if (components.some(({ status }) => status === 'error')) return 'unhealthy';
  return components.every(({ status }) => status === 'healthy') ? 'healthy' : 'degraded';
}

function queueStatus(name: string): QueueStatus {
  const count = (status: Job['status']) => jobs.of(name).filter((job) => job.status === status).length;
  // No job here is put off until later.
  return {
    name,
    waiting: count('waiting'),
    active: count('active'),
    delayed: 0,
    failed: count('failed'),
    completed: count('completed'),
  };
}

export const systemRoutes = staffRoutes({
  'GET /v1/admin/system/health': async (): Promise<SystemHealthReport> => {
    const components = {
      // How long a request waits for its turn.
      api_gateway: await measure(() => setImmediate()),
      database: await measure(probeStore),
      agent_loop: agentLoopHealth(),
      websocket: { status: 'healthy', connections: countConnections() },
    };
    return {
      status: overallStatus(Object.values(components)),
      uptime_seconds: Math.floor(process.uptime()),
      components,
    };
  },

  'GET /v1/admin/system/queues': (): QueueStatusReport => ({
    queues: [...queueNames].toSorted().map(queueStatus),
    redis: { mode: 'none', status: 'none' },
  }),
});
