import { DAILY_WORK } from '#attendance/client/daily-work.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/request/transport.ts';

// The pages say in their own place what went wrong.
const request = createDataClient('班干部权限服务暂时不可用', () => {});

/** Browsers send at most 64 KiB for a page that has gone. */
const MOST_BYTES_AFTER_LEAVING = 60_000;

/** Of student officers: `path` as "cadre-grants/7/revoke". */
export const cadreRequest = (path: string, init?: RequestInit): Promise<unknown> =>
  request(`${DAILY_WORK}/${path}`, init);

/** Arrives even when the tab is closed meanwhile. */
export function cadreWrite(
  method: 'POST' | 'PATCH' | 'PUT',
  path: string,
  content: unknown,
  idempotencyKey: string = randomUuidV4(),
) {
  const body = JSON.stringify(content);
  const keepalive = new TextEncoder().encode(body).length < MOST_BYTES_AFTER_LEAVING;
  return cadreRequest(path, { method, headers: { 'Idempotency-Key': idempotencyKey }, body, keepalive });
}
