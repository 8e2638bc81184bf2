/*
 * Shows the follow-ups that aren't completed, each as a card with its next steps and three fields.
 * Typing goes to the document under the follow-up's id, and `leaveField` tells the document that
 * the writing is over. A step changes the status through `persistBehaviorStats`. Most of the care
 * goes into the focus: a press on a step while a field is being written in must lead to one save
 * that holds both the text and the new status.
 */
import type { FocusEvent } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import type { FollowUp } from '../../contract/behavior-stats.ts';
import { LONGEST_NOTE } from '../../model/behavior-stats.ts';
import { followUpActions, setFollowUpStatus } from '../../model/follow-ups.ts';
import { followUpLabels } from './behavior-words.ts';
import type { BehaviorPage } from './use-behavior-page.ts';

const MOST_SHOWN = 8;
/**
 * A completed follow-up has no tone, and none is needed, because the panel filters those out.
 */
const tones: Partial<Record<FollowUp['status'], StatusBadgeTone>> = { pending: 'warning', review: 'info' };

/** What somebody still has to do about a student, the newest first. */
export function FollowUpPanel({ page }: { page: BehaviorPage }) {
  const open = page.state.followups.filter(({ status }) => status !== 'completed');
  if (open.length === 0) return null;
  // Counts over all open follow-ups, not just the cards drawn. With 11 open ones the title covers
  // 11, while the last 8 of the array are shown, in reverse.
  const countOf = (wanted: FollowUp['status']) => open.filter(({ status }) => status === wanted).length;
  return (
    <Sheet aria-label="跟进事项">
      <SheetHead title={`跟进事项 ${countOf('pending')} 待确认 · ${countOf('review')} 待复查`} />
      {open
        .slice(-MOST_SHOWN)
        .reverse()
        .map((item) => (
          <FollowUpCard key={item.id} page={page} item={item} />
        ))}
    </Sheet>
  );
}

function FollowUpCard({ page: { document, students }, item }: { page: BehaviorPage; item: FollowUp }) {
  // The review date and the note can be absent. The empty string keeps their inputs controlled
  // from the first render on.
  const { id, studentId, periodKey, count, status, ownerName, measure, reviewDate = '', note = '' } = item;
  const { canWrite, persistBehaviorStats, type, leaveField } = document;
  // A student who isn't among the page's students gets a general word for a name, so the follow-up
  // can still be worked on.
  const name = students.find((student) => student.id === studentId)?.fullName ?? '学生';

  /** An action takes along what is typed: going there saves nothing by itself. */
  function onBlur({ currentTarget, relatedTarget }: FocusEvent) {
    // React lets blur events bubble, so this one handler on the card hears each field in it.
    const actions = currentTarget.querySelector('[data-actions]');
    // Moving by keyboard from a field to a step doesn't end the writing, as the step will save it.
    // Any other target does, and so does leaving for nothing focusable: `relatedTarget` is null
    // then and `contains` returns false.
    if (!actions?.contains(relatedTarget as Node | null)) leaveField();
  }

  return (
    <SheetPart className="flex flex-col gap-3" onBlur={onBlur}>
      <div>
        <p className="flex flex-wrap items-center gap-2">
          <span className="font-semibold text-ink">{name}</span>
          <span className="text-small">
            · {periodKey} 第 {count} 次
          </span>
          <StatusBadge tone={tones[status]}>{followUpLabels[status]}</StatusBadge>
        </p>
        <p className="text-ink-3 text-note">记录教师：{ownerName || '当前教师'}</p>
      </div>
      <div data-actions className="flex flex-wrap gap-2">
        {followUpActions[status].map(({ label, to }, index) => (
          <Button
            // biome-ignore lint/suspicious/noArrayIndexKey: the next step takes the keyboard's focus over from the one done
            key={index}
            variant="secondary"
            size="sm"
            paused={!canWrite}
            // The field that is being written in keeps the focus: leaving it would save, and this press be lost.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => persistBehaviorStats((state) => setFollowUpStatus(state, item, to))}
          >
            {label}
          </Button>
        ))}
      </div>
      <Field label="跟进措施">
        <TextInput
          maxLength={LONGEST_NOTE}
          value={measure}
          onChange={(event) => type(id, { measure: event.target.value })}
        />
      </Field>
      <Field label="复查日期">
        <DateInput
          value={reviewDate}
          onChange={(day) => {
            // A picked date is complete at once, so the field is left right away without waiting
            // for a blur. The order matters: the new date must be typed in before the document is
            // told that the writing is over.
            type(id, { reviewDate: day });
            leaveField();
          }}
        />
      </Field>
      <Field label="复查记录">
        <Textarea
          data-unwatched
          rows={2}
          maxLength={LONGEST_NOTE}
          value={note}
          onChange={(event) => type(id, { note: event.target.value })}
        />
      </Field>
    </SheetPart>
  );
}
