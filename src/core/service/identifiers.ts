import { fail } from '#service/fail.ts';

/** A mainland mobile number as its 11 digits, however it was typed; null when it is none. */
export function phoneNumber(text: string) {
  const digits = text.replace(/\D/g, '');
  return /^1[3-9]\d{9}$/.test(digits) ? digits : null;
}

export const readPhone = (text: string) => phoneNumber(text) ?? fail(400, 'PHONE_INVALID', '请输入正确的手机号');

export function emailAddress(text: string) {
  const address = text.trim().toLowerCase();
  return address.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address) ? address : null;
}

export const maskedPhone = (phone: string) => `${phone.slice(0, 3)}****${phone.slice(-4)}`;
