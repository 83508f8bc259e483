import { collection } from '../server/store.ts';

/** Something that went wrong in the service itself or in a client. No alert is sent from here. */
export interface AppError {
  id: string;
  level: 'error' | 'warn';
  source: string;
  errorCode?: string;
  message: string;
  stack?: string;
  context?: object;
  requestMethod?: string;
  requestPath?: string;
  userId?: string;
  feishuDeliveryStatus: 'skipped';
  typeNotifyFeishu: boolean;
  createdAt: string;
}

export const appErrors = collection<AppError>('app-errors');
