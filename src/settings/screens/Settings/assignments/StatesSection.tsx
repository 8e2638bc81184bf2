/*
 * Shows one editable row for each homework state and a button that appends another. The rows own
 * no state data: they report changed fields, and the section builds a new states array from them
 * and passes it to onChange. Only the score field keeps its own text while someone is typing in
 * it.
 */
import { Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import {
  type HomeworkState,
  homeworkStateLabel,
  isSystemState,
  withNewState,
} from '../../../model/assignment-states.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import type { AssignmentSectionProps } from './AssignmentSettingsPanel.tsx';

/** They travel with each new homework. */
export function StatesSection({ preferences: { states }, onChange }: AssignmentSectionProps) {
  // Rows are matched by object identity, so state must be an element of the very array being
  // mapped; an edit copies that one object and leaves the others untouched. Names alone serve as
  // keys, so each status must occur once. System states get no onRemove, which is what hides their
  // delete button.
  return (
    <SettingsSection
      title="作业状态"
      description="系统四态不可删除；可调整颜色与分值（分值可为负），或追加自定义状态。"
    >
      <ul className="divide-y divide-line">
        {states.map((state) => (
          <AssignmentStateRow
            key={state.status}
            state={state}
            onChange={(fields) =>
              onChange({ states: states.map((one) => (one === state ? { ...one, ...fields } : one)) })
            }
            onRemove={
              isSystemState(state) ? undefined : () => onChange({ states: states.filter((one) => one !== state) })
            }
          />
        ))}
      </ul>
      <div className="mt-3 flex flex-wrap items-center gap-x-4 gap-y-2">
        <Button variant="secondary" size="sm" onClick={() => onChange({ states: withNewState(states) })}>
          <Plus />
          添加自定义状态
        </Button>
        <span className="text-ink-3 text-note">随新作业一起保存；登记表只用系统四态，颜色固定。</span>
      </div>
    </SettingsSection>
  );
}

/** A picker knows no short colours and no transparency. */
const solidColor = (color: string) =>
  color.length === 4 ? `#${[...color.slice(1)].map((digit) => digit + digit).join('')}` : color.slice(0, 7);

function AssignmentStateRow({
  state: { status, color, points },
  onChange,
  onRemove,
}: {
  state: HomeworkState;
  /**
   * Takes just the changed fields; the section merges them into the state.
   */
  onChange: (fields: Partial<HomeworkState>) => void;
  onRemove?: () => void;
}) {
  // The dot below shows the colour as stored, but the colour input needs six hex digits, so it
  // gets the solidColor form: "#fa0" becomes "#ffaa00", and "#ff880080" loses its last two digits
  // and becomes "#ff8800". The stored value changes only when a colour is picked.
  const label = homeworkStateLabel(status);
  /** While it is being typed it may be no number yet, as "-". */
  const [typed, setTyped] = useState<string>();
  return (
    <li className="flex min-h-12 flex-wrap items-center gap-x-4 gap-y-1 py-2">
      <span className="flex flex-1 basis-24 items-center gap-2 text-ink">
        <span aria-hidden="true" className="size-2.5 shrink-0 rounded-full" style={{ backgroundColor: color }} />
        {label}
        {onRemove ? (
          <IconButton once label={`删除 ${label}`} size="icon-sm" onClick={onRemove}>
            <Trash2 />
          </IconButton>
        ) : null}
      </span>
      <span className="flex items-center gap-2 whitespace-nowrap text-small">
        颜色
        <input
          type="color"
          aria-label={`${label} 颜色`}
          value={solidColor(color)}
          onChange={({ target }) => onChange({ color: target.value })}
          className="h-small w-10 cursor-pointer rounded-control border border-field bg-sheet p-1"
        />
      </span>
      <span className="flex items-center gap-2 whitespace-nowrap text-small">
        分值
        <TextInput
          small
          type="number"
          step={1}
          min={-999}
          max={999}
          aria-label={`${label} 分值`}
          value={typed ?? points}
          className="w-20"
          onChange={({ target }) => {
            // While set, the typed text is shown instead of points, so a half-entered number is
            // not overwritten.
            setTyped(target.value);
            // A number input reports an empty value for text such as "-", so points keep their
            // last number until "-5" arrives as -5.
            if (target.value) onChange({ points: Number(target.value) });
          }}
          onBlur={({ target }) => {
            // Leaving the field shows the stored points again; a field left empty is stored as 0.
            setTyped(undefined);
            if (!target.value) onChange({ points: 0 });
          }}
        />
      </span>
    </li>
  );
}
