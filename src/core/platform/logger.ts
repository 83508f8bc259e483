import { runtimeConfig } from './runtime.ts';

type Level = 'debug' | 'info' | 'warn' | 'error';

export class Logger {
  readonly isDevelopment = runtimeConfig.appEnv !== 'production';

  debug(message: string, data?: unknown): void {
    if (this.isDevelopment) write('debug', message, data);
  }

  info(message: string, data?: unknown): void {
    write('info', message, data);
  }

  warn(message: string, data?: unknown): void {
    write('warn', message, data);
  }

  error(message: string, data?: unknown): void {
    write('error', message, data);
  }
}

function write(level: Level, message: string, data: unknown = ''): void {
  console[level](`[Vesk] [${new Date().toISOString()}] [${level.toUpperCase()}] ${message}`, data);
}

export const logger = new Logger();
