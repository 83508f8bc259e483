import type { DraftPlace } from './draftKeeper.ts';

const RESUME = '下次从完整编辑回来会接着这里继续';

const whereKept = { cloud: '这份草稿会同步到云端；', local: '这份草稿会先暂存在当前设备，网络恢复后会继续同步；' };

function formatDraftClock(time: number): string {
  const date = new Date(time);
  return [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
}

const lastSaved = (time: number | null) => (time ? `最近保存于 ${formatDraftClock(time)}。` : '');

export function getDraftLeaveCopy(persistence: DraftPlace | null, lastSavedAt: number | null): string {
  const saving = persistence ? `${whereKept[persistence]}保存后${RESUME}，` : `保存后${RESUME}；`;
  return `${saving}不保存则会丢掉这次改动。${lastSaved(lastSavedAt)}`;
}

export function getDraftStatusCopy(persistence: DraftPlace | null, hasCloudDraft: boolean, lastSavedAt: number | null) {
  const place = hasCloudDraft ? 'cloud' : persistence;
  const leaving = place ? `${whereKept[place]}退出后` : '退出时可保存为草稿，';
  return `${leaving}${RESUME}。${lastSaved(lastSavedAt)}`;
}

export function getRestoreBannerCopy(source: DraftPlace, lastSavedAt: number | null): string {
  const restored = source === 'cloud' ? '已从云端恢复上次草稿' : '已恢复本地草稿';
  return lastSavedAt ? `${restored} · 已自动保存 ${formatDraftClock(lastSavedAt)}` : restored;
}
