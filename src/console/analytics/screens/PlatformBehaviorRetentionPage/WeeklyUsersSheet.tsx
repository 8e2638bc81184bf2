/*
 * Lists the users behind one retention cell, split into those who came back and those who didn't.
 * The component holds no state of its own: the selection comes from the parent, and switching
 * outcome, paging and closing hand a new selection or null to onChange. The changed selection then
 * gives another requestKey and other arguments for the load.
 */
import { formatMetricNumber } from '../../../model/formats.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import { listWeeklyRetentionUsers } from '../../client/behavior-api.ts';
import type {
  WeeklyBasis,
  WeeklyOutcome,
  WeeklyRetentionCell,
  WeeklyRetentionUserPage,
} from '../../contract/behavior.ts';
import { beijingText, PersonList, PersonPager } from '../../parts/PersonList.tsx';

export interface WeeklySelection {
  cohortWeek: string;
  week: number;
  outcome: WeeklyOutcome;
  /**
   * Counts users to skip, not pages: with 20 a page, 40 is the third page.
   */
  offset: number;
}

const PAGE = 20;

/** Who of a cohort came back in a week, and who didn't. */
export function WeeklyUsersSheet({
  basis,
  selection,
  cell,
  onChange,
}: {
  basis: WeeklyBasis;
  selection: WeeklySelection | null;
  /** The chosen one, when it is mature. */
  cell: WeeklyRetentionCell | null;
  onChange: (selection: WeeklySelection | null) => void;
}) {
  // Fallbacks for the closed sheet, so that title and key can be built without a selection; open
  // is false then.
  const { cohortWeek = '', week = 0, outcome = 'retained', offset = 0 } = selection ?? {};
  const retained = cell?.retainedUsers ?? 0;
  // Those not retained are the rest of the denominator, as in 40 - 12 = 28. The floor of 0 keeps a
  // missing denominator from giving a negative count.
  const outcomes = [
    { value: 'retained', label: `已留存 · ${formatMetricNumber(retained)}` },
    {
      value: 'not_retained',
      label: `未留存 · ${formatMetricNumber(Math.max(0, (cell?.denominator ?? 0) - retained))}`,
    },
  ] as const;

  // requestKey names each value that load varies by; a new one must be added to both. A switch of
  // outcome resets the offset, because the two lists can differ in length and page 3 of one may
  // not exist in the other.
  return (
    <DetailSheet
      open={selection !== null && cell !== null}
      onOpenChange={(open) => !open && onChange(null)}
      title={`${cohortWeek} · W${week} 用户明细`}
      description="仅显示核心身份投影，不包含邮箱、IP、学生信息或埋点载荷。"
      load={(signal) => listWeeklyRetentionUsers(basis, cohortWeek, week, outcome, PAGE, offset, signal)}
      requestKey={`${basis}:${cohortWeek}:${week}:${outcome}:${offset}`}
    >
      {(page: WeeklyRetentionUserPage) => (
        <>
          <PressGroup
            label="留存用户结果"
            options={outcomes}
            value={outcome}
            onPress={(next) => selection && onChange({ ...selection, outcome: next, offset: 0 })}
          />
          <p className="mt-3 text-ink-3 text-note">
            共 {formatMetricNumber(page.totalUsers)} 人 · 第 {Math.floor(page.offset / page.limit) + 1} 页 ·
            分母固定为完整 cohort 人数
          </p>
          <PersonList
            emptyLabel="当前结果没有更多用户。"
            people={page.users.map((user) => ({
              ...user,
              note: `${user.publicCode} · 注册于 ${beijingText(user.registeredAt)}`,
              facts: [
                ['首次教学动作', user.activationAt],
                ['本周教学动作', user.teachingActionAt],
              ],
            }))}
          />
          <PersonPager
            page={page}
            size={PAGE}
            onChange={(next) => selection && onChange({ ...selection, offset: next })}
          />
        </>
      )}
    </DetailSheet>
  );
}
