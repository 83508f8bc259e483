import { text, textOrNull } from '#core/lib/read.ts';
import { numberOrZero, flag, shape } from '#core/lib/shape.ts';

export const readSearchProviderInstance = shape({
  id: text,
  providerId: text,
  name: text,
  /** Smaller numbers are preferred. */
  priority: numberOrZero,
  enabled: flag,
  status: text,
  apiKeyMasked: text,
  lastTestAt: textOrNull,
  /** A test without one has passed. */
  lastTestError: textOrNull,
});
export type SearchProviderInstance = ReturnType<typeof readSearchProviderInstance>;

export const readSearchTestResult = shape({ success: flag, error: textOrNull });
export type SearchTestResult = ReturnType<typeof readSearchTestResult>;

export interface SearchProviderInput {
  name: string;
  priority: number;
  /** Left out, the stored key stays. */
  apiKey?: string;
}
