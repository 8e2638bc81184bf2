import { digitsOnly, emailPattern, validatePhone } from '#core/kit/form-validation.ts';
import { fail } from '#service/fail.ts';

/** A mainland mobile number as its 11 digits, however it was typed; null when it is none. */
export const phoneNumber = (text: string) => (validatePhone(text) ? null : digitsOnly(text));

export const readPhone = (text: string) => phoneNumber(text) ?? fail(400, 'PHONE_INVALID', '请输入正确的手机号');

export function emailAddress(text: string) {
  const address = text.trim().toLowerCase();
  return address.length <= 254 && emailPattern.test(address) ? address : null;
}

export const maskedPhone = (phone: string) => `${phone.slice(0, 3)}****${phone.slice(-4)}`;
export const maskedEmail = (address: string) => address.replace(/^(.).*(?=@)/, '$1****');

/** Whoever runs a school's sign-on can sign in as any of its staff: there nobody reads her whole address. */
export const emailShownIn = ({ confinedTo }: { confinedTo: string | null }, address: string) =>
  confinedTo ? maskedEmail(address) : address;
