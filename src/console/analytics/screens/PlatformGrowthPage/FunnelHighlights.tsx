/*
 * Draws a card with one figure for each funnel of a report: the people at its last step, the
 * conversion from first to last step, the mature cohort and the largest loss. The report comes in
 * as a prop; nothing is fetched or kept here. When it is null the card keeps its head and link and
 * only changes its words, while the figures are left out. finalConversion needs nothing but the
 * user counts, so it can be called without rendering.
 */
import { ArrowRight, Filter } from 'lucide-react';
import { Link } from 'react-router';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { formatShortLocalTime } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import type { Funnel, FunnelReport } from '../../contract/funnels.ts';
import { share } from '../../model/share.ts';

const FUNNELS = '/admin/behavior?tab=models&model=funnel';

/**
 * Any state other than the two named here reads as partly collected, an unknown one included.
 */
const collectionLabel = (state: string) =>
  state === 'COMPLETE' ? '完整' : state === 'COLLECTING' ? '采集中' : '部分采集';

/** Of those who entered, how many have come to the end. */
export function finalConversion(steps: readonly { users: number }[]): string {
  // Steps in between play no part: 3, 2, 1 users give 1 of 3, so "33.3%". Without steps both
  // numbers fall back to 0, and a share of nothing is null, which becomes a dash instead of a
  // misleading 0%.
  const rate = share(steps.at(-1)?.users ?? 0, steps[0]?.users ?? 0);
  return rate === null ? '—' : `${rate}%`;
}

/** Each funnel in short; without a report a word about it. */
export function FunnelHighlights({ funnels: report }: { funnels: FunnelReport | null }) {
  return (
    <Sheet>
      <SheetHead
        icon={<Filter aria-hidden="true" />}
        title="统一行为漏斗"
        description={report ? '成熟 cohort 才计入转化率。' : '漏斗中心数据暂不可用，当前保留规模与趋势统计。'}
      >
        <Link to={FUNNELS} className="flex items-center gap-1 text-primary text-small">
          {report ? '查看完整漏斗' : '打开漏斗分析'}
          <ArrowRight aria-hidden="true" />
        </Link>
      </SheetHead>
      {report ? (
        <>
          <div className="grid grid-cols-[repeat(auto-fit,minmax(13rem,1fr))] overflow-hidden border-line border-t">
            {report.funnels.map((funnel) => (
              <FunnelFigure key={funnel.key} funnel={funnel} />
            ))}
          </div>
          <p className="border-line border-t px-5 py-3 text-ink-3 text-note max-md:px-4">
            筛选：成熟入组 30 天 · 完成窗口 30 天 · 时区 Asia/Shanghai · 更新于{' '}
            {formatShortLocalTime(report.generatedAt)}
          </p>
        </>
      ) : null}
    </Sheet>
  );
}

function FunnelFigure({ funnel: { title, collection, steps, cohort, largestDropoff } }: { funnel: Funnel }) {
  return (
    <Figure
      label={
        <>
          <span className="truncate">{title}</span>
          <span className="ml-auto shrink-0 text-ink-3 text-note">{collectionLabel(collection.state)}</span>
        </>
      }
      value={countText(steps.at(-1)?.users ?? 0)}
      unit="人"
    >
      <span className="block">
        最终转化 {finalConversion(steps)} · 成熟 {countText(cohort.matureUsers)} 人
      </span>
      {largestDropoff ? (
        <span className="block text-bad">最大流失 {countText(largestDropoff.users ?? 0)} 人</span>
      ) : (
        '暂无明显流失'
      )}
    </Figure>
  );
}
