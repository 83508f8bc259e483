import type { SmtpSettings, StoredSmtpSettings } from '#core/api/admin/smtp.ts';

export const SMTP_PRESETS = {
  '163': { host: 'smtp.163.com', port: 465, secure: true },
  qq: { host: 'smtp.qq.com', port: 465, secure: true },
  gmail: { host: 'smtp.gmail.com', port: 587, secure: false },
  custom: { host: '', port: 465, secure: true },
};

const NOTHING_STORED = {
  ...SMTP_PRESETS.custom,
  provider: 'custom',
  user: '',
  fromName: '澜岫Vesk',
  fromAddress: '',
};

export type SmtpForm = Required<SmtpSettings>;

/** The stored password is never shown: a typed one replaces it. */
export function toSmtpForm(stored: StoredSmtpSettings | null): SmtpForm {
  const { provider, host, port, secure, user, fromName, fromAddress } = stored ?? NOTHING_STORED;
  return { provider, host, port, secure, user, pass: '', fromName, fromAddress };
}
