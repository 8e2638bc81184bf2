import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { migrations } from '#service/database/migrate.ts';
import { getDocument, putDocument } from '#service/documents.ts';
import { runTestService } from '#service/testing.ts';
import { normalizePeriodList } from '../model/periods.ts';

const service = runTestService([]);

/** What a migration makes of documents that earlier versions have stored. Run again, it changes nothing. */
async function migrated<Body>(kind: string, bodies: Body[]) {
  const places = bodies.map((body) => ({ body, id: randomUUID() }));
  for (const { id, body } of places) {
    await putDocument(service.db, { account: { id }, user: { id: 1 } }, { kind, scopeId: id }, body);
  }
  const { statements = '' } = migrations.find(({ name }) => name === '0221-lesson-names-and-terms') ?? {};
  for (const _ of ['once', 'again']) await service.db.execute(sql.raw(statements));
  return Promise.all(places.map(({ id }) => getDocument<Body>(service.db, { account: { id } }, { kind, scopeId: id })));
}

const listOf = (names: string) => names.split(' ').map((label, index) => ({ periodNo: index + 1, label }));

test('rows with a name of their own no longer count, in the lists of every school', async () => {
  const lists = {
    '第1节 第2节 第3节 第4节': null,
    '早读 第2节 第3节 第4节 第5节': '早读 第1节 第2节 第3节 第4节',
    '早读 第2节 第3节 午读 第5节 晚自习': '早读 第1节 第2节 午读 第3节 晚自习',
    '第1节 第2节 午读 第4节 第5节': '第1节 第2节 午读 第3节 第4节',
    '早读 第1节 第2节 午读 第3节': null,
    '第1节 第2节 第1节 第2节': null,
    '早读 第2节 第3节 第1节 第2节': '早读 第1节 第2节 第1节 第2节',
    '早读 第一节 第二节 第三节 第5节': '早读 第一节 第二节 第三节 第4节',
    '早读 第1节 第3节 第4节': '早读 第1节 第2节 第3节',
    '第1节 第2节 第3节 第4节（社团） 第5节': null,
    '第1节课 第2节 午读 第4节': '第1节课 第2节 午读 第3节',
    '晨会 上午一 上午二 下午一': null,
  };
  const expected = Object.entries(lists).map(([before, after]) => listOf(after ?? before));
  const stored = await migrated('SCHOOL_PERIODS', Object.keys(lists).map(listOf));
  expect(stored.map(({ body }) => body)).toEqual(expected);
  expect(stored.map(({ version }) => version)).toEqual(Object.values(lists).map((after) => (after ? 2 : 1)));
  // An editor leaves them so.
  expect(expected.map((names) => normalizePeriodList(names))).toEqual(expected);
});

test('a term that is longer than any ends after the usual time', async () => {
  const ends = [
    ['2027-03-01', '2028-01-19', '2027-07-19'],
    ['2026-09-01', '2027-07-19', '2027-01-19'],
    ['2026-08-24', '2027-01-29', '2027-01-29'],
    ['2027-01-25', '2027-08-31', '2027-08-31'],
  ];
  const stored = await migrated(
    'SCHOOL_TERM',
    ends.map(([semesterStartsOn, semesterEndsOn]) => ({ academicTermId: null, semesterStartsOn, semesterEndsOn })),
  );
  expect(stored.map(({ body }) => body?.semesterEndsOn)).toEqual(ends.map(([, , end]) => end));
});
