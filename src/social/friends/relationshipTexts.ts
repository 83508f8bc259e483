import { timeSince } from '#core/status/serviceClock.ts';

export function describeLastInteraction(time: string | null | undefined): string {
  if (!time) return '刚刚建立';
  const { minutes, hours, days } = timeSince(time);
  if (Number.isNaN(minutes)) return '最近有互动';
  if (minutes < 1) return '刚刚互动';
  if (minutes < 60) return `${minutes} 分钟前互动`;
  return days < 1 ? `${hours} 小时前互动` : `${days} 天前互动`;
}

const sceneLabels = new Map([
  ['chat', '从聊天开始'],
  ['profile', '从资料页添加'],
  ['plaza', '从广场认识'],
  ['manual_add', '手动添加'],
  ['onboarding', '引导中结识'],
]);

export const sourceSceneLabel = (scene = ''): string | null => sceneLabels.get(scene) ?? null;
