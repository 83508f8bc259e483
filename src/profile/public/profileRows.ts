import { timeSince } from '#core/status/serviceClock.ts';
import type { Dictionary } from '#shell/i18n/useI18n.ts';
import type { ProfileView } from './profileView.ts';

export interface ProfileDetailRow {
  key: string;
  label: string;
  value: string;
}

export const isNonBlankText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

const row = (key: string, label: string, value: string | null): ProfileDetailRow[] =>
  isNonBlankText(value) ? [{ key, label, value }] : [];

const canViewCharacterSetting = ({ relation }: ProfileView): boolean =>
  relation.kind === 'character' && (relation.canEdit || relation.status === 'friend');

export function buildCharacterSettingRows(view: ProfileView): ProfileDetailRow[] {
  const { setting } = view;
  if (!setting || !canViewCharacterSetting(view)) return [];
  return [
    ...row('setting', '人设', setting.settingPrompt),
    ...row('relationship', '关系设定', setting.relationshipPrompt),
    ...row('speech-style', '说话风格', setting.speechStyleGuide),
    ...row('boundaries', '行为边界', setting.forbiddenBehaviors),
  ];
}

export function formatLastActive(time: string | null, { character }: Dictionary): string | null {
  const { minutes, hours, days } = timeSince(time);
  if (Number.isNaN(minutes)) return null;
  if (minutes < 1) return character.activity_just_now;
  if (minutes < 60) return character.activity_minutes_ago(minutes);
  return days < 1 ? character.activity_hours_ago(hours) : character.activity_days_ago(days);
}

export function buildUserDetailRows({ userPublic }: ProfileView, t: Dictionary): ProfileDetailRow[] {
  if (!userPublic) return [];
  return [
    ...row('persona', t.character.profile_persona, userPublic.profilePersona),
    ...row('last-active', t.character.profile_last_active, formatLastActive(userPublic.lastActiveAt, t)),
  ];
}
