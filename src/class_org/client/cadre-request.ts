import { randomUuidV4 } from '#core/random-uuid.ts';
import { arrivesAfterLeaving } from '#core/request/after-leaving.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';

// The pages say in their own place what went wrong.
const request = createDataClient('班干部权限服务暂时不可用', () => {});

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
  const headers = { 'Idempotency-Key': idempotencyKey };
  return cadreRequest(path, { method, headers, body, keepalive: arrivesAfterLeaving(body) });
}
