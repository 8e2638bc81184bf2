// The assistant reads texts that others have written, and may follow instructions hidden in them. So while it works on
// the page, no write that its clicks cause is sent.

import { isTelemetry } from './is-telemetry.ts';

/** Exceptions: its questions to the language model, and telemetry. */
const isSentAnyway = (path: string) => /\/v1\/page-agent\b/.test(path) || isTelemetry(path);

/** Told of each write that is refused; null while only people touch the page. */
let onRefusal: (() => void) | null = null;

/** From the assistant's first press until it is done with the page. */
export const isAssistantActing = () => onRefusal !== null;

/** From now on, until what it returns is called. */
export function refuseWrites(told: () => void): () => void {
  onRefusal = told;
  return () => {
    if (onRefusal === told) onRefusal = null;
  };
}

/** Why nothing may be sent now, nor kept to be sent later. */
export function writeRefusal(): string | null {
  onRefusal?.();
  return onRefusal && '这一步需要你自己操作，芽宝没有执行';
}

export function assertSetOffByUser(): void {
  const refusal = writeRefusal();
  if (refusal) throw new Error(refusal);
}

let underWay = 0;
let answeredAt = 0;

/** When the last write was answered; now while one is on its way. */
export const lastWriteAt = () => (underWay > 0 ? Date.now() : answeredAt);

export async function sendWrite(path: string, send: () => Promise<Response>): Promise<Response> {
  if (isSentAnyway(path)) return send();
  assertSetOffByUser();
  underWay += 1;
  try {
    return await send();
  } finally {
    underWay -= 1;
    answeredAt = Date.now();
  }
}
