/*
 * Edits the target value of each growth dimension for the student's class. The fields come from
 * the last profile read, and what is typed is kept apart from it until submit compares the two.
 * Only changed targets are sent, one request after another, each with the version it was read at.
 * After that the profile is read again, so that what depends on the targets follows.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import type { GrowthDimensionKey } from '#growth/model/growth-dimensions.ts';
import { setGrowthDimensionTarget } from '../../../client/student-profile.ts';
import { LARGEST_GROWTH_TARGET } from '../../../contract.ts';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';
import { useLastProfile } from './use-last-profile.ts';

/**
 * Number.isInteger also turns away NaN, infinity and fractions such as 2.5, so text that is no
 * number fails here too. Both ends of the range are allowed.
 */
const isTarget = (value: number) => Number.isInteger(value) && value >= 1 && value <= LARGEST_GROWTH_TARGET;

export function GrowthTargetsDialog({ open, onClose }: StudentDialogProps) {
  const { student, rereadProfile } = useStudentPage();
  const dimensions = useLastProfile()?.growth.data?.dimensions ?? [];
  // Holds only the fields that were touched, as raw text. A missing key means the saved target; an
  // empty string is a cleared field and stays empty, because ?? falls back only on null or
  // undefined.
  const [typed, setTyped] = useState<Partial<Record<GrowthDimensionKey, string>>>({});
  const { isSaving, message, setMessage, save } = useSaving();
  const classId = student.class?.id;

  function close() {
    // Some targets may have been saved before one was refused.
    if (message) void rereadProfile();
    setTyped({});
    setMessage('');
    onClose();
  }

  function submit() {
    // Targets belong to the class, not to the student, so without a class there is nothing to save
    // to.
    if (!classId) return;
    // The comparison is between numbers, not texts. With a saved target of 50, typing "50" or
    // "050" is no change, "60" is one, and a cleared field becomes 0, which counts as a change and
    // is then refused by the range check.
    const changes = dimensions
      .map(({ dimensionKey, targetValue, targetVersion }) => ({
        dimensionKey,
        targetValue: Number(typed[dimensionKey] ?? targetValue),
        expectedVersion: targetVersion,
        isChanged: Number(typed[dimensionKey] ?? targetValue) !== targetValue,
      }))
      .filter(({ isChanged }) => isChanged);
    // All changes are checked before the first request, so one bad value keeps the others from
    // being sent too. An empty list passes and is handled next.
    if (!changes.every(({ targetValue }) => isTarget(targetValue))) {
      return setMessage(`目标值需为 1–${LARGEST_GROWTH_TARGET} 的整数。`);
    }
    if (changes.length === 0) return close();
    return save(async () => {
      // The requests run in turn, and the first refusal ends the loop: earlier targets stay saved,
      // later ones are not sent. Taking isChanged out leaves just the key, value and expected
      // version for the request.
      for (const { isChanged: _, ...target } of changes) {
        await setGrowthDimensionTarget(classId, { ...target, reason: '维护班级五育目标' });
      }
      // Reading again comes before clearing the typed values, since an untouched field shows the
      // profile's target and would otherwise fall back to the old number for a moment.
      await rereadProfile();
      setTyped({});
      onClose();
      toastSuccess('五育目标已保存');
    }, '五育目标保存失败');
  }

  return (
    <Dialog
      open={open}
      onClose={close}
      busy={isSaving}
      onSubmit={submit}
      title="班级五育目标"
      description="用于把本班德智体美劳原始累计值归一化为 0–100 分；修改会影响班级学生的雷达图。"
      cancellable
      footer={
        <Button type="submit" loading={isSaving} loadingText="正在保存…">
          保存目标
        </Button>
      }
    >
      <div className="grid grid-cols-2 gap-3">
        {dimensions.map(({ dimensionKey, label, targetValue }) => (
          <Field key={dimensionKey} label={`${label}目标`}>
            <TextInput
              type="number"
              inputMode="numeric"
              value={typed[dimensionKey] ?? String(targetValue)}
              onChange={(event) => setTyped({ ...typed, [dimensionKey]: event.target.value })}
            />
          </Field>
        ))}
      </div>
      {message && (
        <p role="alert" className="mt-3 text-bad text-small">
          ⚠ {message}
        </p>
      )}
    </Dialog>
  );
}
