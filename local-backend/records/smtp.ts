import * as v from 'valibot';
import type { SmtpSettings } from '#core/api/admin/smtp.ts';
import { timeText } from '../server/context.ts';
import { nonEmptyText, wholeNumber } from '../server/schemas.ts';
import { collection } from '../server/store.ts';

export const SmtpFields = v.object({
  provider: v.string(),
  host: nonEmptyText('请填写 SMTP 服务器'),
  port: v.pipe(wholeNumber, v.maxValue(65_535)),
  secure: v.boolean(),
  user: nonEmptyText('请填写邮箱账号'),
  pass: v.optional(v.string()),
  fromName: v.string(),
  fromAddress: v.pipe(nonEmptyText('请填写发件人地址'), v.regex(/^[^\s@]+@[^\s@]+$/, '发件人地址不是邮箱地址')),
});

const ID = 'smtp';
const PASSWORD_MASK = '********';
const stored = collection<SmtpSettings & { id: string; createdAt: string }>('smtp');

export const smtpSettings = () => stored.get(ID) ?? null;

/** No mail is ever sent from here, so only a mask of the password is kept. */
export function saveSmtpSettings({ pass, ...fields }: SmtpSettings): void {
  const before = smtpSettings();
  stored.put({
    ...fields,
    id: ID,
    pass: pass ? PASSWORD_MASK : before?.pass,
    createdAt: before?.createdAt ?? timeText(),
  });
}
