import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClientWithResponse } from '#core/request/data-client.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import { noteServiceTime } from './service-time.ts';

const NAME = 'AnnouncementsApiError';

/** For an answer that makes no sense. */
export const displayFailure = (message: string) => new KelvoApiError({ message }, null, NAME);

/** The answer's `data`; whoever calls shows what failed. `conflictMessage` takes the place of what the service says to a 409. */
export async function sendDisplayRequest(
  path: string,
  init: RequestInit = {},
  conflictMessage?: string,
): Promise<unknown> {
  const request = createDataClientWithResponse('班级公告服务暂时不可用', () => {}, {
    name: NAME,
    unreachable: '暂时无法连接班级公告服务，请检查网络后重试。',
    wordsFor: ({ status }) =>
      status === 401 ? '登录已过期，请重新登录。' : status === 409 ? conflictMessage : undefined,
  });
  const { data, response } = await request(`${DAILY_WORK}/${path}`, init);
  noteServiceTime(response);
  return data;
}
