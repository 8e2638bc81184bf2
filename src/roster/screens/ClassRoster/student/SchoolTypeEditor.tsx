/*
 * Shows a student's school type as a badge and, when editable, opens a card with one button per
 * option. A press saves immediately: choose hands the option to onChange and closes the card once
 * that promise resolves. The badge and the checked option are both derived from the student prop,
 * so they move only when the parent passes the changed student.
 */
import { Check } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { Popover } from '#core/kit/Popover.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import {
  SCHOOL_TYPE_OPTIONS,
  type SchoolTypeOption,
  schoolTypeLabel,
  schoolTypeOptionOf,
} from '../../../model/student-labels.ts';

interface EditorProps {
  student: CockpitStudentRow;
  /**
   * Has to reject when the save fails: a resolved promise closes the card, a rejected one leaves
   * it open with the message.
   */
  onChange: (option: SchoolTypeOption) => Promise<void>;
}

export function SchoolTypeEditor({ editable, ...props }: EditorProps & { editable: boolean }) {
  const { label, tone } = schoolTypeLabel(props.student);
  const badge = <StatusBadge tone={tone}>{label}</StatusBadge>;
  if (!editable) return badge;
  return (
    <Popover
      label="在校类型"
      className="w-56"
      trigger={
        <button
          type="button"
          title="编辑"
          aria-label={`编辑${props.student.fullName}的在校类型`}
          className="max-md:py-2.5"
        >
          {badge}
        </button>
      }
    >
      {(close) => <OptionsCard {...props} onClose={close} />}
    </Popover>
  );
}

function OptionsCard({ student, onChange, onClose }: EditorProps & { onClose: () => void }) {
  const { isSaving, message, save } = useSaving();
  // Matched by identity against SCHOOL_TYPE_OPTIONS below, so a copy with equal fields would leave
  // no option checked.
  const present = schoolTypeOptionOf(student);

  function choose(option: SchoolTypeOption) {
    // Pressing the option already in force only closes the card; no request is sent and the
    // record's version isn't used up.
    if (option === present) return onClose();
    return save(async () => {
      // Closing waits for the save, since the error message is rendered inside this card and would
      // vanish with it.
      await onChange(option);
      onClose();
    }, '在校类型保存失败，请稍后重试。');
  }

  return (
    <>
      <h3 className="font-semibold text-ink text-small">在校类型</h3>
      <p className="mb-2 text-note">选择后立即保存到学生档案。</p>
      <div role="radiogroup" aria-label="在校类型选项">
        {SCHOOL_TYPE_OPTIONS.map((option) => (
          // biome-ignore lint/a11y/useSemanticElements: a press saves at once, also that of the present choice
          <button
            key={option.key}
            type="button"
            role="radio"
            aria-checked={option === present}
            disabled={isSaving}
            onClick={() => choose(option)}
            className="flex h-control w-full items-center justify-between rounded-stamp px-2 text-ink hover:bg-sunken disabled:text-ink-3"
          >
            {option.label}
            <Check className={classNames('text-primary', option !== present && 'invisible')} />
          </button>
        ))}
      </div>
      {message && (
        <p role="alert" className="mt-1 text-bad text-note">
          {message}
        </p>
      )}
    </>
  );
}
