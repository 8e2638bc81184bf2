/*
 * Works out which plan the chart shows and how it is named: the unsaved draft, the saved plan in
 * use or a chosen snapshot. A saved record goes through savedPlanToPreview along with the ids
 * eligible under the draft's rules, and layout, result and counts are then read from that preview.
 * Without a preview they come from the draft's own input and result.
 */
import { savedPlanToPreview } from './saved-plan.ts';
import type { SeatingDraft } from './seating-draft.ts';
import { eligibleStudentIds, fixedSeatMap } from './solver-input.ts';
import type { SeatingResult, SeatLayout } from './solver-records.ts';

/** What the chart shows: the draft, the plan in use, or a snapshot. */
export interface ShownVersion {
  kind: 'draft' | 'current' | 'snapshot';
  /** 未保存草稿, 当前 v3, 历史 v2 */
  label: string;
  /** The same as a sentence. */
  description: string;
  layout: SeatLayout;
  /** Null until the first arrangement is worked out. */
  result: SeatingResult | null;
  studentCount: number;
  /**
   * Locked assignments in a saved plan; in the draft, the seats that its constraints fix.
   */
  fixedSeatCount: number;
  /** What is said of the private seating profile. */
  profile: { message: string; isError: boolean } | null;
}

export function shownVersion(draft: SeatingDraft): ShownVersion {
  const { input, result, profile, viewingSaved, selectedSnapshotId } = draft;
  const { layout, request, students } = input;
  const snapshot = draft.snapshots.find(({ id }) => id === selectedSnapshotId);
  const current = draft.currentPlan.kind === 'ready' ? draft.currentPlan.record : null;
  // A selected snapshot wins over the plan in use, but only in the saved view. Otherwise record is
  // null, which also leaves saved null.
  const record = viewingSaved ? (snapshot?.record ?? current) : null;
  const saved = record && savedPlanToPreview(record, new Set(eligibleStudentIds(students, draft.algorithmRules)));

  const version = record?.version ?? '—';
  const names = snapshot
    ? { label: `历史 v${version}`, description: `历史版本 · ${snapshot.name} · v${version}（只读）` }
    : { label: record ? `当前 v${version}` : '—', description: `当前使用 · v${version}（已保存）` };
  if (saved) {
    const { assignments } = saved.result;
    return {
      kind: snapshot ? 'snapshot' : 'current',
      ...names,
      layout: saved.layout,
      result: saved.result,
      studentCount: assignments.length,
      fixedSeatCount: assignments.filter(({ locked }) => locked).length,
      profile: saved.profileSnapshotId
        ? { message: '当前方案记录了曾使用的画像快照标识，但没有保存任何画像原值。', isError: false }
        : null,
    };
  }
  // Also reached in the saved view when there is no preview: the label speaks of the saved plan,
  // while layout and counts are the draft's.
  return {
    ...(viewingSaved
      ? { kind: 'current', ...names }
      : { kind: 'draft', label: '未保存草稿', description: '编辑草稿 · 保存后更新当前使用的座位表' }),
    layout,
    result,
    studentCount: request.studentIds.length,
    fixedSeatCount: Object.keys(fixedSeatMap(request.constraints)).length,
    profile: profile.message ? { message: profile.message, isError: profile.kind === 'error' } : null,
  };
}
