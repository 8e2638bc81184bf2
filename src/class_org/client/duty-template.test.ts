/*
 * Tests checkDutyTemplate in a simulated tab, where the requests sent can be inspected and
 * answered by hand. One group shows that malformed links fail before a request goes out; the
 * others feed answers through check and expect either a template or the refusal message.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { checkDutyTemplate } from './duty-template.ts';

const SLUG = `r-${'0a'.repeat(16)}`;
const REVISION = '0b1c2d3e-0000-4000-8000-00000000000f';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab('/workbench/tools/duty');
});
afterEach(() => vi.unstubAllGlobals());

// replace touches the first '-4' only, the start of the third group: '-9' and '-0' put the version
// digit outside 1 to 8.
test.each([
  [SLUG.toUpperCase(), REVISION],
  [SLUG.slice(0, -1), REVISION],
  [SLUG.slice(2), REVISION],
  [SLUG, REVISION.toUpperCase()],
  [SLUG, REVISION.replace('-4', '-9')],
  [SLUG, REVISION.replace('-4', '-0')],
])('the link %s, %s asks nobody', async (slug, revisionId) => {
  await expect(checkDutyTemplate(slug, revisionId)).rejects.toThrow('值日模板链接无效，请返回资源中心重新打开。');
  expect(tab.sent).toEqual([]);
});

const layout = { tasks: ['扫地'], rules: '', remarks: '', cellNotes: [] };
const template = { kind: 'DUTY_ROSTER', schemaVersion: 1, cycleDays: 5, layout };

async function check(toolTemplate: unknown, revision: object = {}) {
  // Not awaited yet: the promise settles only after the request below has been answered, so
  // awaiting here would hang.
  const checked = checkDutyTemplate(SLUG, REVISION);
  const request = await tab.request(`/api/kelvo/v1/public-resources/${SLUG}`);
  request.succeed({
    id: REVISION,
    slug: SLUG,
    revision: { id: REVISION, title: '五天值日', toolTemplate, ...revision },
  });
  return checked;
}

test('a template without rules and remarks passes', async () => {
  expect(await check(template)).toEqual({
    resourceId: REVISION,
    revisionId: REVISION,
    slug: SLUG,
    title: '五天值日',
    cycleDays: 5,
    layout,
  });
});

// Changing 0f to 0e leaves a well-formed id, so that case differs from the link in its value
// alone.
test.each([
  ['another revision is published', template, { id: REVISION.replace('0f', '0e') }],
  ['the days are a text', { ...template, cycleDays: '5' }],
  ['it has eight days', { ...template, cycleDays: 8 }],
  ['a duty is empty', { ...template, layout: { ...layout, tasks: ['扫地', ''] } }],
  ['it has no list of cell notes', { ...template, layout: { ...layout, cellNotes: undefined } }],
  ['it is none', null],
])('it is refused when %s', async (_, toolTemplate, revision?: object) => {
  await expect(check(toolTemplate, revision)).rejects.toThrow('模板已更新或下架，请返回资源页查看当前版本。');
});
