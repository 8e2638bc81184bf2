/*
 * Checks the three-way merge of duty rosters: two versions made from one `before` go into
 * `mergeDuty`, and the grid that comes back is compared by content, whatever its order. The
 * versions are built by passing short cell texts one after another through the draft's own edit
 * function.
 */
import { expect, test } from 'vitest';
import type { DutyRosterGrid } from '../../contract/duty-roster.ts';
import { applyDutyCellEdit, changeDutyLayout } from './duty-draft.ts';
import { isSameDuty, mergeDuty } from './merge-duty.ts';

const before: DutyRosterGrid = {
  name: '值日表',
  layout: { tasks: ['扫地', '擦黑板'], rules: '先扫后拖', remarks: '', cellNotes: [] },
  assignments: [{ studentId: 'wang', weekday: 1, task: '扫地', note: null }],
};
/** Cells as "weekday task student". */
const withCells = (...cells: string[]) =>
  cells.reduce((grid, cell) => {
    const [weekday, task = '', studentId = ''] = cell.split(' ');
    // A cell without a student, such as "1 扫地", is edited to an empty list, which takes out
    // whoever stood there.
    const students = studentId ? [{ studentId, note: '' }] : [];
    return applyDutyCellEdit(grid, { task, weekday: Number(weekday) }, students, '');
  }, before);

test('the cells of both stand together, and what both changed is named', () => {
  const theirs = { ...withCells('1 扫地 li', '3 擦黑板 li'), name: '冬季值日表' };
  const mine = changeDutyLayout(withCells('1 扫地 chen', '2 扫地 chen'), { rules: '先拖后扫' });
  const { grid, overlaps } = mergeDuty(before, mine, theirs);
  // Monday's 扫地 was wang, is chen here and li there. The other cells, the rules and the title
  // changed on one side alone, so they aren't named.
  expect(overlaps).toEqual(['周一扫地']);
  const expected = changeDutyLayout(withCells('1 扫地 chen', '2 扫地 chen', '3 擦黑板 li'), { rules: '先拖后扫' });
  expect(isSameDuty(grid, expected)).toBe(true);
  expect(grid.name).toBe('冬季值日表');
});

test('a cell that was emptied stays empty, and a row that was removed comes back for whom a colleague put there', () => {
  expect(mergeDuty(before, withCells('1 扫地'), before).grid.assignments).toEqual([]);
  const mine = changeDutyLayout(before, { tasks: ['扫地'] });
  // The merged row list lacks 擦黑板; li's cell brings it back at the end.
  const { grid } = mergeDuty(before, mine, withCells('2 擦黑板 li'));
  expect(grid.layout.tasks).toEqual(['扫地', '擦黑板']);
});

test('the same work in another order is the same', () => {
  const [first, second] = [withCells('2 扫地 li', '3 扫地 li'), withCells('3 扫地 li', '2 扫地 li')];
  expect(isSameDuty(first, { ...second, name: '' })).toBe(true);
  expect(isSameDuty(first, before)).toBe(false);
});
