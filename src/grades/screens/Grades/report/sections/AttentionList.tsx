/*
 * Works out which students need following up and shows them as cards in a scrolling list. The
 * analysis supplies both exams' scores, and the resulting items are cut into rows of one or two
 * cards. Only the rows that useRowsInView names are rendered, with padding in place of the others,
 * so the number of columns and the row height must agree with what is really drawn.
 */
import { TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { usePhone } from '#core/kit/use-phone.ts';
import { useRowsInView } from '#core/kit/use-rows-in-view.tsx';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { WITHOUT_CLASS } from '../../../../model/statistics/class-comparison.ts';
import { type AttentionItem, computeAttentionList } from '../../../../model/statistics/score-progress.ts';
import { studentKey } from '../../../../model/statistics/score-rows.ts';
import { NothingToShow } from '../AnalysisSection.tsx';
import type { Analysis } from '../use-analysis.ts';
import { StudentButton } from './StudentButton.tsx';

/** On phones the name is as high as a finger. */
const ROW_HEIGHTS = { phone: 72, desktop: 58 };

/** Students to follow up, the most urgent first. */
export function AttentionList({ analysis }: { analysis: Analysis }) {
  const { scores, previousScores, exam, previousExam, hasComparison } = analysis;
  // Depends on the four inputs and not on the analysis object, so a change elsewhere in the
  // analysis doesn't compute the list again. Without a previous exam its full score is passed as
  // undefined.
  const items = useMemo(
    () => computeAttentionList(scores, previousScores, exam.fullScore, previousExam?.fullScore),
    [scores, previousScores, exam.fullScore, previousExam?.fullScore],
  );
  const isPhone = usePhone();
  // Has to match the columns that the list's grid classes give, since the items are sliced into
  // rows by this number.
  const columns = isPhone ? 1 : 2;
  // Goes both to the hook and to each card as its minimum height. If the two differed, the padding
  // would no longer stand for the rows left out.
  const rowHeight = ROW_HEIGHTS[isPhone ? 'phone' : 'desktop'];
  // Counts rows, not students: 7 items in 2 columns make 4 rows, and the last, row 3, takes
  // slice(6, 8), which holds a single card.
  const { attachScroller, indexes, above, below } = useRowsInView(Math.ceil(items.length / columns), rowHeight);
  return (
    <>
      {items.length === 0 ? <NothingToShow>当前没有需要优先跟进的学生。</NothingToShow> : null}
      <div ref={attachScroller} className="flex max-h-94 grow flex-col overflow-y-auto">
        <ul
          style={{ paddingTop: above, paddingBottom: below }}
          // Several rows take the height of the sheet beside them.
          className={classNames('grid shrink-0 md:grid-cols-2', items.length > 3 * columns && 'grow auto-rows-fr')}
        >
          {indexes
            .flatMap((row) => items.slice(row * columns, (row + 1) * columns))
            .map((item) => (
              <AttentionCard key={studentKey(item)} analysis={analysis} item={item} height={rowHeight} />
            ))}
        </ul>
      </div>
      <p className="border-line border-t px-5 py-2.5 text-ink-3 text-note max-md:px-4">
        {hasComparison
          ? '按可比较的分数/得分率下降或样本内名次下降标记；样本变化不代表能力变化。缺考与未录入始终保留。'
          : '暂无对比考试时，按低于及格线和缺考/未录入标记。'}
      </p>
    </>
  );
}

/**
 * The height is a minimum, so a card can stretch when the list's rows share out the spare height
 * of the sheet.
 */
function AttentionCard({ analysis, item, height }: { analysis: Analysis; item: AttentionItem; height: number }) {
  // Any severity other than 'high' gets the milder look. The icon's label says the same in words,
  // so the difference doesn't rest on colour alone.
  const isUrgent = item.severity === 'high';
  return (
    <li
      className="flex items-center gap-3 border-line border-t px-5 max-md:px-4 md:odd:border-r"
      style={{ minHeight: height }}
    >
      <StudentAvatar
        studentId={item.studentId}
        studentName={item.fullName}
        gender={item.gender}
        className="size-9 shrink-0 rounded-full"
      />
      <div className="min-w-0">
        <p className="flex items-baseline gap-2">
          <StudentButton analysis={analysis} student={item} />
          <span className="truncate text-ink-3 text-note">{item.className || WITHOUT_CLASS}</span>
        </p>
        <p className={classNames('flex items-center gap-1 truncate text-note', isUrgent && 'text-bad')}>
          <TriangleAlert
            aria-label={isUrgent ? '优先' : '留意'}
            className={classNames('size-3.5 shrink-0', isUrgent ? 'text-bad' : 'text-warn')}
          />
          {item.reason}
        </p>
      </div>
    </li>
  );
}
