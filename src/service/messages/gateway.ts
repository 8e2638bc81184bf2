import { fetchOutside } from '../outside-request.ts';
import type { SmsSettings } from '../outside-settings.ts';
import { platformAddress } from '../platforms/ask-platform.ts';
import { type Refusal, type TextMessage, wordsOf } from './text-message.ts';

type Gateway = Extract<SmsSettings, { provider: 'GATEWAY' }>;

/**
 * Any other provider's gateway, also one in the school's own network: whoever runs the service typed its address. Takes
 * whole texts, and answers as it likes.
 */
export async function sendByGateway(sms: Gateway, message: TextMessage): Promise<Refusal | undefined> {
  const words = wordsOf(message);
  const fill = (value: string) =>
    value.replace(/\{(phone|text)\}/g, (_, part) => (part === 'phone' ? message.to : words));
  const address = platformAddress(sms.address);
  const response = await fetchOutside(
    address,
    {
      method: 'POST',
      headers: { 'content-type': 'application/x-www-form-urlencoded; charset=utf-8' },
      body: String(new URLSearchParams(sms.form.map(([name, value]) => [name, fill(value)]))),
    },
    [new URL(address).host],
  );
  const answer = await response.text();
  // A proxy that lost patience says nothing about the message.
  if (response.status >= 500) throw new Error(`${response.status} ${answer}`);
  if (response.ok && answer.includes(sms.accepted ?? '')) return;
  return { code: response.status, words: answer };
}
