/*
 * Runs real queries through the shared client and renders `Loaded` with the outcome, so the
 * client's loading rules are tested along with the markup. `shownAfter` feeds its answers to the
 * query one at a time, waiting for each read to end before it starts the next.
 */
import { type QueryKey, QueryObserver, type UseQueryResult } from '@tanstack/react-query';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { KelvoApiError } from './errors.ts';
import { Loaded } from './load.tsx';
import { queryClient } from './query-client.ts';

const refusal = (status: number, message: string) =>
  new KelvoApiError({ code: null, message, requestId: null, details: null }, status);

/** What a screen shows after each of these answers, read one after the other. */
async function shownAfter(...answers: (string[] | Error)[]) {
  // A random key keeps one run from meeting another's data in the shared client.
  const queryKey: QueryKey = [crypto.randomUUID()];
  const observer = new QueryObserver<string[]>(queryClient, {
    queryKey,
    queryFn: () => {
      const answer = answers.shift() ?? [];
      // The client doesn't retry, so one error in the list is one failed read and takes no further
      // answer.
      if (answer instanceof Error) throw answer;
      return answer;
    },
  });
  const stop = observer.subscribe(() => {});
  const settled = () => vi.waitFor(() => expect(observer.getCurrentResult().isFetching).toBe(false));
  await settled();
  while (answers.length > 0) {
    void observer.refetch();
    await settled();
  }
  // Taken before `stop`: with a `gcTime` of 0 the query may be dropped once nobody observes it.
  const load = observer.getCurrentResult() as UseQueryResult<string[]>;
  stop();
  return renderToStaticMarkup(
    <Loaded load={load} name="学生名册" empty="还没有学生">
      {(names) => names.join('、')}
    </Loaded>,
  );
}

test('each answer has its face', async () => {
  expect(await shownAfter(['陈思远', '孙逸'])).toBe('陈思远、孙逸');
  expect(await shownAfter([])).toBe('还没有学生');
  const failed = await shownAfter(refusal(500, '服务正在恢复'));
  expect([failed.includes('学生名册加载失败'), failed.includes('服务正在恢复'), failed.includes('重试')]).toEqual([
    true,
    true,
    true,
  ]);
  expect(await shownAfter(refusal(403, '没有权限'))).toContain('无权查看学生名册');
});

// A failed second read leaves the earlier data in the query, so the failure panel stands above the
// content and its title speaks of an update, not of loading.
test('a failed refresh says so and keeps what was read', async () => {
  const shown = await shownAfter(['陈思远'], refusal(500, '服务正在恢复'));
  expect(shown).toContain('学生名册未能更新');
  expect(shown).toContain('陈思远');
});
