import type { SmtpSettings } from '#core/api/admin/smtp.ts';
import { saveSmtpSettings, SmtpFields, smtpSettings } from '../../../records/smtp.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';

export const smtpRoutes = staffRoutes({
  'GET /v1/admin/smtp-config': (): { data: SmtpSettings | null } => ({ data: smtpSettings() }),
  'PUT /v1/admin/smtp-config': ({ readBody }) => saveSmtpSettings(readBody(SmtpFields)),
  'POST /v1/admin/smtp-config/test': () => refuse(409, 'MAIL_NOT_SENT', '未发送：本机服务不发送任何邮件'),
});
