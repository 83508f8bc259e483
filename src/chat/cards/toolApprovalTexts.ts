import type { ToolApproval, ToolApprovalGrant } from '#core/api/devices.ts';
import { type Loose, text } from '#core/lib/read.ts';

const toolLabels = new Map([
  ['workspace_create', '创建工作区'],
  ['workspace_write', '写入工作区文件'],
  ['workspace_exec', '在工作区里运行命令'],
  ['fs_write', '写入本机文件'],
  ['shell_exec', '在设备上运行命令'],
  ['send_im_message', '跨端发消息'],
]);

export const toolDisplayLabel = (tool: string): string => toolLabels.get(tool) ?? tool;

const scopeLabels = { once: '本次', session: '此会话', always: '永远' };

export function toolApprovalHeaderText({ status, scope }: Pick<ToolApproval, 'status' | 'scope'>): string {
  if (status === 'approved' || status === 'consumed') return `已允许 · ${scopeLabels[scope] ?? scopeLabels.once}`;
  if (status === 'rejected') return '已拒绝';
  return status === 'expired' ? '已超过 5 分钟未确认，已自动取消' : 'AI 想做这件事，需要你确认';
}

export function toolApprovalCountdownText(expiresAt: string, now: number): string {
  const seconds = Math.max(0, Math.ceil((Date.parse(expiresAt) - now) / 1000)) || 0;
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')} 后自动过期`;
}

/** The plain entries of an argument pattern: program=git · timeout=30 */
const formatArgsPattern = (pattern: Loose): string =>
  Object.entries(pattern)
    .filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
    .map(([key, value]) => `${key}=${String(value)}`)
    .join(' · ');

const isFilled = (pattern: Loose | null | undefined): pattern is Loose =>
  Boolean(pattern && Object.keys(pattern).length);

export function alwaysAllowLabel(tool: string, pattern: Loose | null | undefined): string {
  if (!isFilled(pattern)) return '一直允许';
  const isCommand = tool === 'shell_exec' || tool === 'workspace_exec';
  return `以后${isCommand ? '所有' : ''} ${formatArgsPattern(pattern)} 一直允许`;
}

const asText = (value: unknown): string =>
  typeof value === 'string' ? value : (JSON.stringify(value ?? undefined) ?? '');

function commandLines({ program, args, cwd }: Loose): string[] {
  const words = [text(program), ...(Array.isArray(args) ? args.map(asText) : [])];
  const command = words.join(' ').trim() || '未提供命令';
  return typeof cwd === 'string' ? [command, `工作目录：${cwd}`] : [command];
}

const pathLines = ({ path }: Loose) => [text(path, '未提供路径')];

const linesByTool = new Map<string, (args: Loose) => string[]>([
  ['workspace_create', ({ name }) => [`新建工作区：${asText(name) || '未命名'}`]],
  ['workspace_write', pathLines],
  ['fs_write', pathLines],
  ['workspace_exec', commandLines],
  ['shell_exec', commandLines],
  [
    'send_im_message',
    ({ channelId, content }) => [`发送到 ${text(channelId, '未知渠道')}`, text(content)].filter(Boolean),
  ],
]);

/** What exactly the character wants to do. */
export const toolApprovalArgumentLines = (tool: string, args: Loose): string[] =>
  linesByTool.get(tool)?.(args) ?? [JSON.stringify(args, null, 2)];

interface GrantContext {
  grant: ToolApprovalGrant;
  currentDeviceId: string | null;
  deviceNameMap: ReadonlyMap<string, string>;
}

/** Whom a standing grant lets do what, and where: 任意角色 / 这台设备 · program=git */
export function describeToolApprovalGrant({ grant, currentDeviceId, deviceNameMap }: GrantContext): string {
  const { userCharacterId, deviceId, argsPattern } = grant;
  const character = userCharacterId ? `角色 ${userCharacterId}` : '任意角色';
  const ownName = deviceId === currentDeviceId ? '这台设备' : undefined;
  const device = deviceId ? (ownName ?? deviceNameMap.get(deviceId) ?? deviceId) : '任意设备';
  return `${character} / ${device}${isFilled(argsPattern) ? ` · ${formatArgsPattern(argsPattern)}` : ''}`;
}

const day = new Intl.DateTimeFormat('zh-CN');

export function formatGrantExpiry(expiresAt: string | null | undefined): string {
  if (!expiresAt) return '永久';
  const time = Date.parse(expiresAt);
  return Number.isNaN(time) ? expiresAt : `至 ${day.format(time)}`;
}
