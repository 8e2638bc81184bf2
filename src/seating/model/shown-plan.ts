import type { SeatingPlanRecord, SeatPlanRecord } from '#roster/contract/seating-plan.ts';
import { toFunctionalRoomLayout } from './room-desks.ts';
import { markedAsHeld, savedPlanToPreview } from './saved-plan.ts';
import { isFunctionalRoomLayout } from './seat-grid.ts';
import { activeSeatCount, groupLayoutSeats, hasUsualGroups } from './seat-layout.ts';
import type { SeatSnapshot } from './seat-snapshots.ts';
import type { SeatingDraft } from './seating-draft.ts';
import { eligibleStudentIds, fixedSeatMap } from './solver-input.ts';
import type { SeatAssignment, SeatingResult, SeatLayout } from './solver-records.ts';

/** What the chart shows: the draft, the plan in use or a snapshot. */
export interface ShownPlan {
  layout: SeatLayout;
  /** Null until the first plan is worked out. */
  result: SeatingResult | null;
  studentCount: number;
  activeSeatCount: number;
  fixedSeatCount: number;
  /** 未保存草稿, 当前 v3, 历史 v2 */
  label: string;
  /** The same in a sentence. */
  status: string;
  /** Of the plan in use; null while there is none. */
  currentVersion: number | null;
  /** What is known of the private profiles behind the plan. */
  profileLine: { text: string; isError: boolean } | null;
}

const currentRecord = ({ currentPlan }: SeatingDraft): SeatingPlanRecord | null =>
  currentPlan.kind === 'ready' && currentPlan.record.plan ? currentPlan.record : null;

const selectedSnapshot = ({ snapshots, selectedSnapshotId }: SeatingDraft): SeatSnapshot | undefined =>
  snapshots.find(({ id }) => id === selectedSnapshotId);

/** The saved version that is shown, or would be. */
export const shownRecord = (draft: SeatingDraft): Pick<SeatingPlanRecord, 'plan' | 'version'> | null =>
  selectedSnapshot(draft)?.record ?? currentRecord(draft);

/** A saved plan as this page has it. In the functional room nobody is held to a seat of the classroom. */
export function planOnPage(plan: SeatPlanRecord, page: Parameters<typeof roomOnPage>[1]): SeatPlanRecord {
  const { generation } = plan;
  const layout = roomOnPage(plan.layout, page);
  if (isFunctionalRoomLayout(layout) === isFunctionalRoomLayout(plan.layout)) return { ...plan, layout };
  const assignments = markedAsHeld(generation.assignments, {}, generation.profileSnapshotId);
  return { ...plan, layout, generation: { ...generation, assignments } };
}

/**
 * A saved room as this page has it: with desks in the functional room, and in groups as the panel says, unless they were
 * cut otherwise before.
 */
function roomOnPage(
  layout: SeatLayout,
  { mode, groupedShape, groupedSeatsPerGroup }: Pick<SeatingDraft, 'mode' | 'groupedShape' | 'groupedSeatsPerGroup'>,
): SeatLayout {
  if (mode === 'function-room') return toFunctionalRoomLayout(layout);
  const isCut = mode === 'grouped' && hasUsualGroups(layout);
  return isCut ? groupLayoutSeats(layout, groupedSeatsPerGroup, groupedShape) : layout;
}

export function shownPlanOf(draft: SeatingDraft): ShownPlan {
  const { input, result, viewingSaved, profile, algorithmRules } = draft;
  const currentVersion = currentRecord(draft)?.version ?? null;
  const plan = viewingSaved ? shownRecord(draft)?.plan : null;
  const saved =
    plan &&
    savedPlanToPreview({ plan: planOnPage(plan, draft) }, new Set(eligibleStudentIds(input.students, algorithmRules)));
  if (!saved) {
    return {
      layout: input.layout,
      result,
      studentCount: input.request.studentIds.length,
      activeSeatCount: activeSeatCount(input.layout),
      fixedSeatCount: Object.keys(fixedSeatMap(input.request.constraints)).length,
      currentVersion,
      ...(viewingSaved
        ? { label: '—', status: '当前使用 · v—（已保存）' }
        : { label: '未保存草稿', status: '编辑草稿 · 保存后更新当前使用的座位表' }),
      profileLine: profile.message ? { text: profile.message, isError: profile.kind === 'error' } : null,
    };
  }
  const snapshot = selectedSnapshot(draft);
  const { assignments } = saved.result;
  return {
    layout: saved.layout,
    result: saved.result,
    studentCount: assignments.length,
    activeSeatCount: activeSeatCount(saved.layout),
    fixedSeatCount: assignments.filter(({ locked }) => locked).length,
    currentVersion,
    ...(snapshot
      ? {
          label: `历史 v${snapshot.record.version}`,
          status: `历史版本 · ${snapshot.name} · v${snapshot.record.version}（只读）`,
        }
      : { label: `当前 v${currentVersion}`, status: `当前使用 · v${currentVersion}（已保存）` }),
    profileLine: saved.profileSnapshotId
      ? { text: '当前方案记录了曾使用的画像快照标识，但没有保存任何画像原值。', isError: false }
      : null,
  };
}

/** Who sat where before: in the plan in use, else in what the draft began with. */
export const formerAssignments = (draft: SeatingDraft): readonly SeatAssignment[] =>
  currentRecord(draft)?.plan?.generation.assignments ?? draft.input.previousAssignments ?? [];

/** With which the shown plan is compared: a round of a rotation with the one before it. */
export const baselineAssignments = (draft: SeatingDraft): readonly SeatAssignment[] =>
  draft.rotationPreview?.input.previousAssignments ?? formerAssignments(draft);

/** The room in which they sit. */
export const baselineLayout = (draft: SeatingDraft): SeatLayout =>
  (draft.rotationPreview ? null : currentRecord(draft)?.plan?.layout) ?? draft.input.layout;
