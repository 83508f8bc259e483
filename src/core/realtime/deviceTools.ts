import { isRecord, type Loose, text, textOrNull, texts } from '#core/lib/read.ts';
import { logger } from '#core/platform/logger.ts';
import { getDesktopInvoke } from '#core/platform/runtime.ts';
import type { SocketMessage } from './frames.ts';
import { realtimeSocket } from './socket.ts';

type ToolHandler = (args: Loose) => Promise<unknown>;

/** The tools that the service may run on this device, in the order in which they were registered. */
const localToolRegistry = new Map<string, ToolHandler>();

export const listLocalToolNames = (): string[] => [...localToolRegistry.keys()];

export function registerLocalTool(name: string, handler: ToolHandler): void {
  localToolRegistry.set(name, handler);
  logger.info('Registered local tool handler', { name, registrySize: localToolRegistry.size });
  if (!realtimeSocket.isConnected) return;
  const capabilities = listLocalToolNames();
  logger.info('Syncing local capabilities to server', { capabilities });
  realtimeSocket.send({ type: 'CAPABILITY_UPDATE', capabilities });
}

/** Runs a tool for the service and answers once, whatever comes of it. */
export async function handleToolInvoke(frame: SocketMessage): Promise<void> {
  const callId = text(frame['callId']);
  const name = text(frame['name']);
  if (!callId || !name) return;
  const answer = (payload: object) =>
    realtimeSocket.send({ type: 'TOOL_RESULT', callId, payload, timestamp: Date.now() });

  const handler = localToolRegistry.get(name);
  if (!handler) {
    logger.warn('Received TOOL_INVOKE for unregistered local tool', {
      callId,
      name,
      registryKeys: listLocalToolNames(),
    });
    const message = `Tool "${name}" is not registered on this endpoint.`;
    return answer({ ok: false, error: { code: 'TOOL_NOT_FOUND', message } });
  }

  const args = isRecord(frame['args']) ? frame['args'] : {};
  logger.info('Dispatching local tool invoke', { callId, name, args, registrySize: localToolRegistry.size });
  try {
    const result = await handler(args);
    logger.info('Local tool execution completed', { callId, name });
    answer({ ok: true, result });
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    logger.error('Local tool execution failed', { callId, name, message });
    answer({ ok: false, error: { code: 'TOOL_EXEC_ERROR', message } });
  }
}

type ArgumentReader = (value: unknown, name: string) => unknown;

const required: ArgumentReader = (value, name) => {
  if (typeof value === 'string' && value !== '') return value;
  throw new Error(`Argument "${name}" must be a non-empty string.`);
};
const list: ArgumentReader = texts;
const optional: ArgumentReader = textOrNull;
const trimmed: ArgumentReader = (value) => text(value).trim() || null;

const program = { program: required, args: list, cwd: optional };

/** The desktop shell's command behind each tool, and the arguments that it takes. */
const desktopTools: Record<string, [command: string, readers?: Record<string, ArgumentReader>]> = {
  fs_list: ['native_fs_list', { path: required }],
  fs_read: ['native_fs_read', { path: required }],
  fs_write: ['native_fs_write', { path: required, content: required }],
  shell_exec: ['native_shell_exec', program],
  workspace_create: ['workspace_create', { name: trimmed }],
  workspace_list: ['workspace_list'],
  workspace_read: ['workspace_read', { workspaceId: required, path: required }],
  workspace_write: ['workspace_write', { workspaceId: required, path: required, content: required }],
  workspace_exec: ['workspace_exec', { workspaceId: required, ...program }],
};

export function registerDesktopTools(): void {
  logger.info('Registering native desktop tools');
  for (const [tool, [command, readers]] of Object.entries(desktopTools)) {
    registerLocalTool(tool, async (args) => {
      const read =
        readers && Object.entries(readers).map(([name, reader]) => [name, reader(args[name], name)] as const);
      const invoke = getDesktopInvoke();
      if (!invoke) throw new Error('The command bridge of the desktop shell is not available.');
      return invoke(command, read && Object.fromEntries(read));
    });
  }
  logger.info('Native desktop tools registered', { tools: Object.keys(desktopTools) });
}
