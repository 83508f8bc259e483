import { saveSmtpSettings, SmtpFields } from '../../records/smtp.ts';
import { demoValue } from '../read.ts';

export const loadSmtp = (): void => saveSmtpSettings(demoValue('operations', 'smtp', SmtpFields));
