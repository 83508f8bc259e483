import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { readSmtpSettings } from '#core/api/admin/smtp.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { isRecord } from '#core/lib/read.ts';
import { recordOrNull } from '#core/lib/shape.ts';
import { fetchLatest } from '#core/query/fetchLatest.ts';
import type { MergeInto } from '#shell/forms/useRecordDraft.ts';
import { type SmtpForm, toSmtpForm } from './smtpForm.ts';

const key = ['admin', 'smtp-config'] as const;
const path = '/v1/admin/smtp-config';

export const useSmtpConfig = adminQuery(() => ({
  key,
  path,
  read: (answer: unknown) =>
    recordOrNull(readSmtpSettings)(isRecord(answer) && 'data' in answer ? answer.data : answer),
}));

export const useSaveSmtpConfig = adminMutation({
  async send(mergeInto: MergeInto<SmtpForm>) {
    const { pass, ...settings } = mergeInto(toSmtpForm(await fetchLatest(useSmtpConfig.options())));
    return api.put(path, { ...settings, pass: pass || undefined });
  },
  invalidates: [key],
  awaitsRefetch: true,
});

export const useSendSmtpTestMail = adminMutation({
  send: (targetEmail: string) => api.post(`${path}/test`, { targetEmail }, longTimeout),
});

export const smtpErrorText = (error: unknown) => reasonOf(error, '操作失败');
