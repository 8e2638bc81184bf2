/*
 * Draws the optional end of the course form: a colour, a place and a remark. The values are read
 * from the draft that all fields share, and each edit goes back through `change` as a part of that
 * draft, so nothing is kept here. A course's colour may be empty, and the choice of colour can
 * return to that state.
 */
import { Check } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { LimitedInput, LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { personalEntryLimits } from '../../../model/personal-entry.ts';
import { personalTimetablePalette } from '../../../model/personal-entry-look.ts';
import { FieldLink } from '../FieldLink.tsx';
import { CourseField, type CourseForm } from './CourseField.tsx';

/** Colour, place and remark. */
export function MoreFields({ form }: { form: CourseForm }) {
  const { draft, change } = form;
  return (
    <>
      <ColorChoice color={draft.color} onChange={(color) => change({ color })} />
      <CourseField form={form} name="location" label="地点（可选）">
        <LimitedInput
          value={draft.location}
          maxLength={personalEntryLimits.location}
          placeholder="例如：综合楼 302"
          onValueChange={(location) => change({ location })}
        />
      </CourseField>
      <CourseField form={form} name="remark" label="备注（可选）">
        <LimitedTextarea
          rows={2}
          value={draft.remark}
          maxLength={personalEntryLimits.remark}
          placeholder="只对自己可见"
          onValueChange={(remark) => change({ remark })}
        />
      </CourseField>
    </>
  );
}

/**
 * An empty string means that the course has no colour of its own; the link that restores the
 * default sets it and is offered only while a colour is chosen. Colours are matched as exact
 * strings: one that is not in the palette leaves every button unpressed, yet the link and the note
 * below still treat it as chosen.
 */
function ColorChoice({ color, onChange }: { color: string; onChange: (color: string) => void }) {
  return (
    <fieldset className="relative">
      <legend className="mb-1 text-small">颜色</legend>
      {color ? (
        <FieldLink className="absolute top-0 right-0" onClick={() => onChange('')}>
          恢复默认
        </FieldLink>
      ) : null}
      <div className="flex flex-wrap gap-2">
        {personalTimetablePalette.map((tone, index) => (
          <button
            key={tone.color}
            type="button"
            aria-label={`选择颜色 ${index + 1}`}
            aria-pressed={color === tone.color}
            onClick={() => onChange(tone.color)}
            style={{ backgroundColor: tone.color }}
            className={classNames(
              'grid size-small place-items-center rounded-full',
              color === tone.color && 'ring-2 ring-ink ring-offset-2 ring-offset-sheet',
            )}
          >
            {color === tone.color ? <Check color="#fff" /> : null}
          </button>
        ))}
      </div>
      <p className="mt-1 text-ink-3 text-note">
        {color ? '已为当前课程选择自定义颜色。' : '不选时颜色按班级自动分配；同一班级的课程会使用同一种颜色。'}
      </p>
    </fieldset>
  );
}
