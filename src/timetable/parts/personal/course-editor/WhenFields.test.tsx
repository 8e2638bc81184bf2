/*
 * Checks that the select of base courses shows the chosen course while it is a candidate, and its
 * placeholder otherwise.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { toCourseEditorDraft } from '../../../model/personal-course-draft.ts';
import { blankPersonalTimetableEntry, type PersonalTimetableEntry } from '../../../model/personal-entry.ts';
import { BaseField } from './WhenFields.tsx';

/**
 * Id and title are the same, so a base id can be read as a course name.
 */
const course = (id: string): PersonalTimetableEntry => ({
  ...blankPersonalTimetableEntry('WEEKLY', ''),
  id,
  title: id,
});

test.each([
  ['语文', '周一 · 语文 · 第1节'],
  ['held on another day', '选择一条循环课程'],
])('with the course "%s" to be cancelled the field shows "%s"', (baseEntryId, shown) => {
  const draft = { ...toCourseEditorDraft(blankPersonalTimetableEntry('DATE_CANCEL', '2026-09-07')), baseEntryId };
  const form = { draft, errors: {}, change: () => undefined };
  const page = renderToStaticMarkup(
    <BaseField form={form} candidates={[course('数学'), course('语文')]} schools={[]} />,
  );
  // React marks the option that matches the select's value with `selected`; the group captures its
  // text.
  expect(/<option[^>]* selected=""[^>]*>([^<]*)/.exec(page)?.[1]).toBe(shown);
});
