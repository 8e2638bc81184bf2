/*
 * Records a behaviour rule for one or more students and lists recent records with a way to undo
 * them. Control runs from top to bottom: toggling students fills selectedStudentIds, which enables
 * the rule cards; a card sends APPLY_BEHAVIOR with its rule; and the events in the state feed the
 * list. Undoing sends REVERSE_BEHAVIOR with the event's id, and a record marked as reversed stays
 * listed with a label in place of its button. The view keeps no state of its own.
 */
import { Bean, History, MessageSquareWarning, Sparkles, Undo2 } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { type ReferenceBehaviorRule, referenceRules } from '../../../model/ledger-reference-data.ts';
import { ReferenceList, ReferenceListRow, ReferenceSection, ReferenceStudentAvatar, ToneIcon } from '../pieces.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';
import { SelectAllButton } from './SelectAllButton.tsx';

/**
 * Limits the rows drawn, not the records kept. The list takes them from the front of
 * behaviorEvents, so the order of that array decides which ones appear.
 */
const MOST_SHOWN = 4;

export function ReferenceEvaluationView({ state, send }: ReferenceViewProps) {
  const { students, selectedStudentIds, behaviorEvents } = state;
  // A count, used both for the description and to disable the cards while it is 0.
  const selected = selectedStudentIds.length;
  // Gives undefined for an id that is not among the students. The record's line filters such
  // results out before joining the names, while its head count is simply the number of ids: ids
  // for two known students and one unknown read "3 人" with two names.
  const nameOf = (studentId: string) => students.find(({ id }) => id === studentId)?.name;
  // The APPLY_BEHAVIOR action names no students; whom it concerns has to come from the selection
  // in the state. The time is read in the click handler and sent along, since a reducer must be
  // pure and React may call it twice for one action in development. A record whose rule is no
  // longer found falls back to the general title "评价".
  return (
    <>
      <ReferenceSection
        title="选择学生"
        description={selected > 0 ? `已选择 ${selected} 人` : '可单选或批量评价'}
        action={<SelectAllButton state={state} send={send} />}
      >
        <div className="-mx-4 flex gap-1 overflow-x-auto px-4 pb-1">
          {students.map((student) => (
            <button
              key={student.id}
              type="button"
              aria-pressed={selectedStudentIds.includes(student.id)}
              onClick={() => send({ type: 'TOGGLE_STUDENT', studentId: student.id })}
              className="flex w-16 shrink-0 flex-col items-center gap-1 rounded-control border border-transparent py-2 text-note hover:bg-sunken focus-visible:-outline-offset-2 aria-pressed:border-primary aria-pressed:bg-primary-soft aria-pressed:font-semibold aria-pressed:text-primary"
            >
              <ReferenceStudentAvatar student={student} />
              {student.name}
            </button>
          ))}
        </div>
      </ReferenceSection>
      <ReferenceSection title="选择评价" description="正式接入时复用成长值与星粒双账回滚">
        <div className="grid grid-cols-2 gap-2">
          {referenceRules.map((rule) => (
            <RuleCard
              key={rule.id}
              rule={rule}
              disabled={selected === 0}
              onClick={() => send({ type: 'APPLY_BEHAVIOR', rule, occurredAt: new Date().toISOString() })}
            />
          ))}
        </div>
      </ReferenceSection>
      <ReferenceSection title="最近记录" description="撤销不会删除原记录">
        {behaviorEvents.length === 0 ? (
          <StatusPanel compact title="还没有模拟评价记录" description="先选择学生，再点击一项评价。" />
        ) : (
          <ReferenceList>
            {behaviorEvents.slice(0, MOST_SHOWN).map(({ id, ruleId, studentIds, reversed }) => (
              <ReferenceListRow
                key={id}
                leading={
                  <ToneIcon tone="green">
                    <History />
                  </ToneIcon>
                }
                title={`${referenceRules.find((rule) => rule.id === ruleId)?.label ?? '评价'} · ${studentIds.length} 人`}
                meta={studentIds.map(nameOf).filter(Boolean).join('、')}
                trailing={
                  reversed ? (
                    <span className="text-ink-3 text-small">已撤销</span>
                  ) : (
                    <Button
                      once
                      variant="secondary"
                      size="sm"
                      onClick={() => send({ type: 'REVERSE_BEHAVIOR', eventId: id })}
                    >
                      <Undo2 />
                      撤销
                    </Button>
                  )
                }
              />
            ))}
          </ReferenceList>
        )}
      </ReferenceSection>
    </>
  );
}

/**
 * One rule as a button. It does not send anything itself; the view supplies the click and decides
 * when the card is disabled.
 */
function RuleCard({
  rule: { label, description, scoreDelta, beanDelta, tone },
  disabled,
  onClick,
}: {
  rule: ReferenceBehaviorRule;
  /**
   * Set while nobody is selected, so a rule cannot be applied to an empty group from here.
   */
  disabled: boolean;
  onClick: () => void;
}) {
  // Tone governs border and icon, whereas the badge goes by the score. A scoreDelta of 2 shows
  // "+2" in the success tone; 0 or a negative one shows "记录" in the warning tone, without a
  // number. The line about beans appears for a beanDelta above 0 and is otherwise left out.
  const isWarning = tone === 'warning';
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className={classNames(
        'flex flex-col rounded-sheet border bg-sheet p-3 text-left transition-colors hover:bg-sunken disabled:bg-sunken disabled:opacity-60',
        isWarning ? 'border-warn/45' : 'border-line',
      )}
    >
      <span className="mb-2 flex w-full items-center justify-between">
        <ToneIcon tone={isWarning ? 'amber' : 'green'}>{isWarning ? <MessageSquareWarning /> : <Sparkles />}</ToneIcon>
        <StatusBadge tone={scoreDelta > 0 ? 'success' : 'warning'}>
          {scoreDelta > 0 ? `+${scoreDelta}` : '记录'}
        </StatusBadge>
      </span>
      <span className="font-semibold text-ink">{label}</span>
      <span className="text-ink-3 text-note">{description}</span>
      {beanDelta > 0 && (
        <span className="mt-1 flex items-center gap-1 text-note text-warn [&>svg]:size-3.5">
          <Bean />
          同步 +{beanDelta} 星粒
        </span>
      )}
    </button>
  );
}
