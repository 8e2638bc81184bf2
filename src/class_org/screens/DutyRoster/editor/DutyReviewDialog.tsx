import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { ListRow } from '#core/kit/Table.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { formatSignedDelta } from '#core/signed-delta.ts';
import { todayIsoDate } from '#core/time/school-dates.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { recordGrowthEvaluations } from '#growth/client/growth-ledger.ts';
import type { EvaluationRow } from '#growth/model/evaluation-rows.ts';
import { findOrMakeRule } from '#growth/parts/evaluation/evaluation-queue.ts';
import { dutyInOneLine } from '../../../model/duty/duty-draft.ts';

export interface ReviewTarget {
  studentIds: string[];
  label: string;
}

const LONGEST_TASK = 200;

/** The keys of today's reviews without an answer so far, by what they say: sent again, each counts once. */
const unanswered = new Map<string, string>();

/** Praise or blame for a duty, booked at once by a rule of the class. */
export function DutyReviewDialog({
  classId,
  task,
  target,
  rules,
  open,
  onClose,
}: {
  classId: string;
  task: string;
  target: ReviewTarget;
  rules: readonly EvaluationRow[];
  open: boolean;
  onClose: () => void;
}) {
  const { isSaving: isReviewing, save } = useSaving({ say: toastError });

  const review = (rule: EvaluationRow) =>
    save(async () => {
      const batch = {
        classId,
        growthRuleId: rule.ruleId ?? (await findOrMakeRule({ ...rule, dimensionKey: 'LABOR', classId })),
        studentIds: target.studentIds,
        targetMode: 'INDIVIDUAL' as const,
        reason: `值日点评 · ${dutyInOneLine(task, '/').slice(0, LONGEST_TASK)}`,
      };
      const said = `${todayIsoDate()} ${JSON.stringify(batch)}`;
      const key = unanswered.get(said) ?? randomUuidV4();
      unanswered.set(said, key);
      const { count, growthValueDelta, beanDelta } = await recordGrowthEvaluations(batch, key);
      unanswered.delete(said);
      if (count === 0) return toastError('没有计入成长值：所选学生已不在本班');
      const beans = beanDelta > 0 ? ` / +${beanDelta} 星粒` : '';
      toastSuccess(`${rule.name}：${formatSignedDelta(growthValueDelta)} 成长值${beans}`);
      onClose();
    }, '点评失败，请稍后重试');

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isReviewing}
      title="值日点评 · 劳育分"
      description={`为${target.label}选择一条劳育规则，直接计入成长值。`}
      footer={
        <Button variant="secondary" disabled={isReviewing} onClick={onClose}>
          取消
        </Button>
      }
    >
      <div className="overflow-clip rounded-control border border-line">
        {rules.map((rule) => (
          <ListRow
            key={rule.code}
            title={rule.name}
            note={`${formatSignedDelta(rule.growthValueDelta)} 成长值${rule.beanDelta ? ` · ${formatSignedDelta(rule.beanDelta)} 星粒` : ''}`}
            onClick={() => review(rule)}
          />
        ))}
      </div>
    </Dialog>
  );
}
