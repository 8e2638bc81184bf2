import { DAILY_WORK } from '#attendance/client/daily-work.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/transport.ts';

// The pages say in their own place what went wrong.
const request = createDataClient('班干部权限服务暂时不可用', () => {});

/** Of student officers: `path` as "cadre-grants/7/revoke". */
export const cadreRequest = (path: string, init?: RequestInit): Promise<unknown> =>
  request(`${DAILY_WORK}/${path}`, init);

export const cadreWrite = (
  method: 'POST' | 'PATCH' | 'PUT',
  path: string,
  body: unknown,
  idempotencyKey: string = randomUuidV4(),
) => cadreRequest(path, { method, headers: { 'Idempotency-Key': idempotencyKey }, body: JSON.stringify(body) });
