import { filledText, type Loose, number } from '#core/lib/read.ts';

/** A request that reached the backend and was refused there. Failures without an answer are other errors. */
export class ApiError extends Error {
  override readonly name = 'ApiError';
  readonly statusCode: number;
  /** A machine-readable reason such as "GUEST_LIMIT". */
  readonly code: string | undefined;
  readonly error: string | undefined;

  constructor(body: Loose, status: number) {
    super(filledText(body.message) ?? 'Request failed');
    this.statusCode = number(body.statusCode, status);
    this.code = filledText(body.code) ?? undefined;
    this.error = filledText(body.error) ?? undefined;
  }
}
