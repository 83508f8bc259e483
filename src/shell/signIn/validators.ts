import type { LoginIdentifier } from '#core/api/auth.ts';

/** A mobile number of mainland China. */
export const phonePattern = /^1[3-9]\d{9}$/;
export const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export const isValidPhoneNumber = (text: string): boolean => phonePattern.test(text.trim());

export const isValidLoginAccount = (text: string): boolean =>
  isValidPhoneNumber(text) || emailPattern.test(text.trim());

export function toLoginIdentifier(account: string): LoginIdentifier {
  const name = account.trim();
  return name.includes('@') ? { email: name.toLowerCase() } : { phone: name };
}
