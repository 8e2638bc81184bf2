/*
 * Shows a student's gender as a mark and, when editable, opens a menu of GENDER_OPTIONS from it.
 * It holds no state: a choice goes to onChange, and the mark changes when the parent passes a new
 * value.
 */
import { Menu, MenuItem } from '#core/kit/Menu.tsx';
import { GENDER_OPTIONS, type GenderValue } from '../../../model/student-labels.ts';
import { GenderMark } from '../../../parts/GenderMark.tsx';

export function GenderEditor({
  value,
  editable,
  onChange,
}: {
  value: string | null | undefined;
  editable: boolean;
  /**
   * The result isn't awaited, so the caller has to handle a failed save itself.
   */
  onChange: (value: GenderValue) => void;
}) {
  // Null, undefined and unknown values all fall back to the third option, so the order of
  // GENDER_OPTIONS matters here.
  const present = GENDER_OPTIONS.find((option) => option.value === value) ?? GENDER_OPTIONS[2];
  const mark = present.symbol ? (
    <GenderMark gender={present.value} />
  ) : (
    <span className="font-normal text-ink-3 text-note">未填写</span>
  );
  if (!editable) return mark;
  return (
    <Menu
      align="start"
      trigger={
        <button
          type="button"
          title="编辑性别"
          aria-label="编辑性别"
          className="-mx-1 rounded-stamp px-1 text-lead hover:bg-sunken max-md:py-2"
        >
          {mark}
        </button>
      }
    >
      {GENDER_OPTIONS.map((option) => (
        <MenuItem key={option.value} checked={option === present} onClick={() => onChange(option.value)}>
          <span className="w-4 text-center">{option.symbol || '—'}</span>
          {option.label}
        </MenuItem>
      ))}
    </Menu>
  );
}
