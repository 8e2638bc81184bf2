/*
 * Draws the card of a student's recent scores: a chooser of exams on top, below it one row per
 * score with a bar for the share of the full mark. The choice belongs to the caller: `chosenId`
 * comes in, `onChoose` hands the new id out, and nothing is kept here. The chooser stands outside
 * CardContent, so it is drawn whenever there are options, whatever `content` holds.
 */
import { useId } from 'react';
import { Select } from '#core/kit/Select.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { RecentScore } from '../../../contract.ts';
import type { ExamOption, ProfileCardContent } from '../../../model/profile-cards.ts';
import { formatProfileDate } from '../../../model/profile-texts.ts';
import { type CardAction, CardContent, ProfileCard } from '../ProfileCard.tsx';

export function RecentGradesCard({
  content,
  options,
  chosenId,
  onChoose,
  ...card
}: {
  /**
   * Exam id and subject name together form the React key of a row, so the pair has to be unique
   * within the list.
   */
  content: ProfileCardContent<RecentScore[]>;
  options: readonly ExamOption[];
  chosenId: string | undefined;
  onChoose: (examId: string) => void;
  action?: CardAction;
  className?: string;
}) {
  const chooser = useId();
  return (
    <ProfileCard title="近期成绩" description="最近一次已发布考试" {...card}>
      {options.length > 0 && (
        <div className="mb-3 flex items-center gap-2">
          <label htmlFor={chooser} className="shrink-0 text-small">
            选择考试
          </label>
          <Select
            id={chooser}
            small
            aria-label="选择要查看的考试"
            value={chosenId}
            onChange={(event) => onChoose(event.target.value)}
          >
            {options.map(({ id, label }) => (
              <option key={id} value={id}>
                {label}
              </option>
            ))}
          </Select>
        </div>
      )}
      <CardContent content={content}>
        {(scores) => (
          <ul className="flex flex-col gap-2.5">
            {scores.map((score) => (
              <Score key={`${score.examId}-${score.subjectName}`} score={score} />
            ))}
          </ul>
        )}
      </CardContent>
    </ProfileCard>
  );
}

/** The day stands in the choice above; what is normal stays quiet. */
function Score({
  score: { examTitle, subjectName, occurredOn, rawScore, fullScore, scoreStatus },
}: {
  score: RecentScore;
}) {
  // The bar's width in percent: 45 of 60 gives 75, while 110 of 100 is held at 100 and a negative
  // score at 0. A full score of null or 0 gives null, which avoids the division and leaves the
  // track empty. The raw score is compared with null, so a real 0 still counts as a score and is
  // printed.
  const share = rawScore !== null && fullScore ? Math.min(100, Math.max(0, (rawScore / fullScore) * 100)) : null;
  return (
    <li
      className="flex items-center gap-3"
      data-tooltip={`${examTitle} · ${formatProfileDate(occurredOn)} · ${scoreStatus}`}
    >
      <span className="w-20 shrink-0 truncate text-ink">{subjectName || examTitle}</span>
      <span className="h-1 min-w-0 flex-1 overflow-clip rounded-full bg-sunken">
        {share !== null && <span className="block h-full rounded-full bg-primary" style={{ width: `${share}%` }} />}
      </span>
      <span className="min-w-16 shrink-0 text-right text-ink-3">
        {rawScore === null ? (
          <StatusBadge tone="warning">{scoreStatus}</StatusBadge>
        ) : (
          <>
            <span className="font-semibold text-ink">{rawScore}</span>
            {fullScore !== null && ` / ${fullScore}`}
          </>
        )}
      </span>
    </li>
  );
}
