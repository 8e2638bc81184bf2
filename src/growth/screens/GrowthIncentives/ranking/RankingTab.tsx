import type { RankingMode, RankingPeriod } from '../../../model/ranking.ts';
import type { Evaluation } from '../use-evaluation.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { EvaluationRecordsCard } from './EvaluationRecordsCard.tsx';
import { GrowthRankingCard } from './GrowthRankingCard.tsx';
import { type EvaluationLook, StudentEvaluationBoard } from './StudentEvaluationBoard.tsx';

/** How the teacher looks at a class: it stays so when she turns to another. */
export interface RankingLook extends EvaluationLook {
  mode: RankingMode;
  period: RankingPeriod;
}

/** The class to evaluate, and beside it who was evaluated last and who leads. */
export function RankingTab({
  page,
  evaluation,
  look,
  onLookChange,
}: {
  page: GrowthPage;
  evaluation: Evaluation;
  look: RankingLook;
  onLookChange: (change: Partial<RankingLook>) => void;
}) {
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-x-6 gap-y-4 max-md:gap-y-2 @min-[1020px]:grid-cols-[minmax(0,1fr)_20rem]">
      <StudentEvaluationBoard page={page} evaluation={evaluation} look={look} onLookChange={onLookChange} />
      {/* Where they stand side by side the class sets the height, and the ranking scrolls in what is left. */}
      <div className="relative @min-[1020px]:min-h-180">
        <aside
          aria-label="点评记录与成长排行"
          className="flex flex-col gap-4 max-md:gap-2 md:@max-[1020px]:grid md:@max-[1020px]:grid-cols-2 md:@max-[1020px]:items-start @min-[1020px]:absolute @min-[1020px]:inset-0"
        >
          <EvaluationRecordsCard page={page} />
          <GrowthRankingCard
            page={page}
            mode={look.mode}
            period={look.period}
            onModeChange={(mode) => onLookChange({ mode })}
            onPeriodChange={(period) => onLookChange({ period })}
          />
        </aside>
      </div>
    </div>
  );
}
