import type { CharacterDraftFields } from '#core/media/characterDraft.ts';
import type { Dictionary } from '#shell/i18n/useI18n.ts';
import { coreFields, detailFields, isFilled } from './formRules.ts';

export type FormMode = 'create' | 'edit';
export type SubmitTone = 'incomplete' | 'ready' | 'processing';

export interface SubmitStatus {
  tone: SubmitTone;
  helperText: string;
}

export interface SectionProgress {
  label: string;
  badge: string;
  helperText?: string;
}

const coreFieldNames = { name: '角色名称', settingPrompt: '世界设定', relationshipPrompt: '关系设定' };

export const listMissingCoreFields = (values: CharacterDraftFields): string[] =>
  coreFields.filter((field) => !isFilled(field, values[field])).map((field) => coreFieldNames[field]);

const countCoreFieldsFilled = (values: CharacterDraftFields) => ({
  filled: coreFields.length - listMissingCoreFields(values).length,
  total: coreFields.length,
});

const countDetailFieldsFilled = (values: CharacterDraftFields) => ({
  filled: detailFields.filter((field) => isFilled(field, values[field])).length,
  total: detailFields.length,
});

const badgeOf = ({ filled, total }: { filled: number; total: number }) =>
  filled === total ? '已完成' : `已填 ${filled}/${total}`;

const stillMissing = (names: readonly string[]) => `还差：${names.join('、')}`;

export function getCoreProgress(values: CharacterDraftFields): SectionProgress {
  const missing = listMissingCoreFields(values);
  return {
    label: '角色基础',
    badge: badgeOf(countCoreFieldsFilled(values)),
    helperText: missing.length > 0 ? stillMissing(missing) : undefined,
  };
}

export function getDetailsProgress(values: CharacterDraftFields): SectionProgress {
  const { filled, total } = countDetailFieldsFilled(values);
  const progress = { label: '进阶细节', badge: badgeOf({ filled, total }) };
  if (filled === 0) return { ...progress, helperText: '暂未补充，可创建后再完善' };
  return { ...progress, helperText: filled === total ? '3 项均已补充完整' : `已补充 ${filled}/${total} 项` };
}

export interface SubmitState {
  mode: FormMode;
  /** The import of the edit mode, or the picker of the create mode. */
  isUploading?: boolean;
  isSubmitting?: boolean;
  /** The character exists, and its chat is being opened. */
  isCompletingSubmit?: boolean;
}

export function getSubmitStatus(state: SubmitState, missingCoreFields: readonly string[]): SubmitStatus {
  const isEdit = state.mode === 'edit';
  if (state.isUploading) {
    return {
      tone: 'processing',
      helperText: isEdit ? '图片处理中，完成后就能继续保存' : '图片处理中，完成后就能继续创建',
    };
  }
  if (isEdit) return { tone: 'ready', helperText: '确认修改后即可保存当前角色' };
  if (state.isCompletingSubmit) return { tone: 'processing', helperText: '创建完成，正在进入对话' };
  if (missingCoreFields.length > 0) return { tone: 'incomplete', helperText: stillMissing(missingCoreFields) };
  return { tone: 'ready', helperText: '基础字段已完成，可以创建角色了' };
}

export function getSubmitToneLabel(tone: SubmitTone, mode: FormMode): string {
  if (tone === 'ready') return mode === 'edit' ? '可保存' : '可创建';
  return tone === 'processing' ? '处理中' : '待完成';
}

export function getSubmitLabel(state: SubmitState, t: Dictionary['adopt_page']): string {
  if (state.isUploading) return '图片上传中…';
  if (state.mode === 'edit') return state.isSubmitting ? t.saving : t.save;
  if (state.isCompletingSubmit) return '即将进入对话…';
  return state.isSubmitting ? t.creating : t.create_character;
}

export const toneStyles: Record<SubmitTone, string> = {
  incomplete: 'bg-raised text-muted',
  ready: 'bg-success-soft text-success',
  processing: 'bg-accent-soft text-accent',
};
