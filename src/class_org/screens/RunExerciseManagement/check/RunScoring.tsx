/*
 * Scoring sheet for the chosen day: one number field for each score item in the settings, the
 * total, a note and the button that saves the day. Typing goes to the shared day state at once,
 * while saveDay is called only by the button. The button shows as loading until the leave of the
 * day is known.
 */
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Field } from '#core/kit/Field.tsx';
import { phoneActionBar } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { HIGHEST_RUN_SCORE, LONGEST_RUN_NOTE, runScoreTotal } from '../../../model/run-exercise/run-records.ts';
import type { RunExercise } from '../use-run-exercise.ts';

/**
 * The min, max and step attributes only guide the browser's number field. The change handler
 * passes on the raw text, which is empty for a cleared field, so day.score has to cope with any
 * text.
 */
export function RunScoring({ run: { settings, day, saveDay } }: { run: RunExercise }) {
  // The fields show scoreTexts while the total is computed from scores, so what was typed and what
  // is counted are kept apart. An item with no text yet shows an empty field.
  const { scores, scoreTexts, note } = day.shown;
  return (
    <Sheet aria-label="跑操评分" className="xl:sticky xl:top-[calc(var(--top-bar)+1rem)]">
      <SheetHead title={`跑操评分（每项 0-${HIGHEST_RUN_SCORE} 分）`}>
        <span className="text-small">
          合计 <strong className="font-semibold text-ink text-lead">{runScoreTotal(settings, scores)}</strong> 分
        </span>
      </SheetHead>
      <SheetPart className="flex flex-col gap-4">
        <div className="grid grid-cols-2 gap-x-4 gap-y-2">
          {settings.scoreItems.map(({ key, label }) => (
            <div key={key} className="flex items-center justify-between gap-2">
              <span className="min-w-0 text-small wrap-anywhere">{label}</span>
              <TextInput
                aria-label={`${label}得分`}
                type="number"
                inputMode="decimal"
                min={0}
                max={HIGHEST_RUN_SCORE}
                step={1}
                value={scoreTexts[key] ?? ''}
                onChange={(event) => day.score(key, event.target.value)}
                className="w-16! shrink-0 text-right"
              />
            </div>
          ))}
        </div>
        <Field label="备注">
          <Textarea
            data-unwatched
            maxLength={LONGEST_RUN_NOTE}
            placeholder="例如：口号响亮，个别学生摆臂不到位。"
            value={note}
            onChange={(event) => day.change(() => ({ note: event.target.value }))}
          />
        </Field>
        <div data-desktop-page-actions className={classNames('flex justify-end', phoneActionBar)}>
          <Button loading={!day.isLeaveKnown} loadingText="正在读取考勤请假…" onClick={saveDay}>
            保存当日记录
          </Button>
        </div>
      </SheetPart>
    </Sheet>
  );
}
