/*
 * Checks the figures of performance and of visual behaviour against a test database. Each test
 * inserts a few rows chosen for their edge cases and reads them back through the functions that
 * the console uses. The two tests write to different tables of one shared service, so their rows
 * do not mix.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { performanceSamples, visualObservations } from '#core/service/telemetry-tables.ts';
import { runTestService } from '#service/testing.ts';
import { midnight } from '../days.ts';
import { heatmap, scrollDepth } from '../visual-behavior/visual-behavior.ts';
import { performanceOfHour, performanceOverview } from './performance.ts';

const service = runTestService([]);

test('averages are by measurement and by entry, and what did not happen or no browser measured has no length', async () => {
  // An hour after midnight in Beijing, so the samples fall into hour 1.
  const at = new Date(midnight('2027-01-04').getTime() + 3_600_000);
  const sample = (pageId: string, fields: object, time = at) => ({
    sampleId: randomUUID(),
    at: time,
    pageId,
    observedMs: 10_000,
    endedBy: 'timer',
    truncated: false,
    ...fields,
  });
  // Resources average 100 ms over 1 + 9 entries, which is 10; a mean of the two samples' own
  // averages would be 50. The third sample looked for long tasks and found none, unlike the first
  // two, which report nothing. The last one lies a millisecond before the day and must not count,
  // or truncatedSamples would be 1.
  await service.db
    .insert(performanceSamples)
    .values([
      sample('a', { ttfbMs: 100, resourceCount: 1, resourceDurationMs: 100, resourceMaxMs: 100 }),
      sample('a', { ttfbMs: 300, resourceCount: 9, resourceDurationMs: 0, resourceMaxMs: 0 }),
      sample('b', { endedBy: 'hidden', observedMs: 500, longTaskCount: 0, longTaskDurationMs: 0, longTaskMaxMs: 0 }),
      sample('b', { truncated: true }, new Date(midnight('2027-01-04').getTime() - 1)),
    ]);
  // The limit cuts the pages to one, while the total still counts both.
  const day = await performanceOverview(service.db, { date: '2027-01-04', limit: 1, offset: 0 });
  expect(day.summary).toEqual({
    samples: 3,
    completeSamples: 2,
    truncatedSamples: 0,
    observedMs: 20_500,
    ttfb: { avgMs: 200, samples: 2, maxMs: 300 },
    domReady: { avgMs: null, samples: 0, maxMs: null },
    load: { avgMs: null, samples: 0, maxMs: null },
    fcp: { avgMs: null, samples: 0, maxMs: null },
    resources: { avgMs: 10, samples: 2, maxMs: 100, count: 10, totalMs: 100 },
    longTasks: { avgMs: null, samples: 1, maxMs: null, count: 0, totalMs: 0 },
  });
  expect(day).toMatchObject({ total: 2, pages: [{ pageId: 'a', summary: { samples: 2 } }] });
  // An hour without samples is listed with a null summary, so just hour 1 is left here.
  expect(day.hours.flatMap(({ hour, summary }) => (summary ? [hour] : []))).toEqual([1]);
  // An hour in which nothing was sampled still answers with zeros.
  const hour = await performanceOfHour(service.db, { date: '2027-01-04', hour: 2, limit: 20, offset: 0 });
  expect(hour).toMatchObject({ summary: { samples: 0 }, total: 0 });
});

test('clicks and scrolling show nothing that fewer than five did', async () => {
  const seen = (viewportBucket: string, place: object) => ({
    observationId: randomUUID(),
    windowId: randomUUID(),
    pageId: 'workbench.home',
    viewportBucket,
    ...place,
  });
  // The tests vary just the column of a click, so each xBucket is one cell of the heatmap.
  const click = (xBucket: number) => ({ kind: 'click' as const, xBucket, yBucket: 2 });
  const scroll = { kind: 'scroll' as const, depthBucket: 100, direction: 'none', dwellBucket: '0_5' };
  // Array.from calls seen for each row, so each has ids of its own. The cast is needed because
  // spreading a plain object loses the types of its columns.
  const times = (count: number, viewport: string, place: object) =>
    Array.from({ length: count }, () => seen(viewport, place) as typeof visualObservations.$inferInsert);
  await service.db
    .insert(visualObservations)
    .values([
      ...times(5, 'standard', click(1)),
      ...times(4, 'standard', click(2)),
      ...times(4, 'standard', scroll),
      ...times(3, 'wide', click(1)),
      ...times(3, 'wide', click(2)),
    ]);
  const asked = { pageId: 'workbench.home', days: 7 };
  // The count of 9 includes the four clicks whose cell is held back.
  expect(await heatmap(service.db, { ...asked, viewportBucket: 'standard' })).toMatchObject({
    status: 'READY',
    sampleCount: 9,
    cells: [{ xBucket: 1, yBucket: 2, sampleCount: 5 }],
  });
  // Six clicks in all, but three in each cell: the limit holds for the cell, not for the sum.
  expect(await heatmap(service.db, { ...asked, viewportBucket: 'wide' })).toMatchObject({ status: 'EMPTY', cells: [] });
  // Four scrolls are too few, and the answer does not even give their number.
  expect(await scrollDepth(service.db, { ...asked, viewportBucket: 'standard' })).toEqual({
    status: 'INSUFFICIENT_SAMPLE',
    sampleCount: null,
    segments: [],
  });
});
