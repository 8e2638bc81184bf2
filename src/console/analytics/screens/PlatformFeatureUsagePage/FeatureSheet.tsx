/*
 * Shows one feature in a side sheet: totals, a daily chart and a page of the teachers who used it.
 * The parent owns the feature key, window and offset; the sheet loads by them and reports paging
 * and closing through callbacks. Detail and Teachers render what was loaded and keep no state.
 */
import { Table } from '#core/kit/Table.tsx';
import { momentText } from '#core/time/moment-text.ts';
import { fetchFeatureAnalysisDetail } from '../../../client/platform-api.ts';
import { formatMetricNumber } from '../../../model/formats.ts';
import { DetailSheet } from '../../../parts/widgets/DetailSheet.tsx';
import { DetailMetricTiles } from '../../../parts/widgets/detail-contents.tsx';
import { MiniChart } from '../../../parts/widgets/MiniChart.tsx';
import type { FeatureAnalysisDetail } from '../../contract/features.ts';
import { PageSteps } from '../../parts/PageSteps.tsx';
import { UserLink } from '../../parts/UserLink.tsx';
import { failureCoverageLabel, failuresText, positionsText } from './feature-texts.ts';

/**
 * Used both as the limit of the request and as the step of the pager. The two must agree, or
 * paging would skip or repeat teachers.
 */
const PAGE = 50;

export function FeatureSheet({
  featureKey,
  days,
  offset,
  onPage,
  onClose,
}: {
  /**
   * Null keeps the sheet closed; a key opens it.
   */
  featureKey: string | null;
  days: number;
  /**
   * Counted in teachers, not pages: the third page starts at 100.
   */
  offset: number;
  onPage: (offset: number) => void;
  onClose: () => void;
}) {
  // The parent decides about opening, so just the change to closed is passed on. The request key
  // is put together from the three values that vary in the request; a further parameter of the
  // call belongs in it too, since the key is what tells one request from another. The limit is
  // left out because it is constant.
  return (
    <DetailSheet
      open={featureKey !== null}
      onOpenChange={(open) => !open && onClose()}
      title="功能使用明细"
      description={`近 ${days} 天的已提交操作、触达教师与重复使用情况。`}
      load={(signal) => fetchFeatureAnalysisDetail({ key: featureKey ?? '', days, limit: PAGE, offset }, signal)}
      requestKey={`${featureKey}:${days}:${offset}`}
    >
      {(detail: FeatureAnalysisDetail) => <Detail detail={detail} offset={offset} onPage={onPage} />}
    </DetailSheet>
  );
}

/**
 * Shared by Detail and Teachers. Offset comes from the parent and travels beside the loaded
 * detail, as the pager needs it together with the total.
 */
interface DetailProps {
  detail: FeatureAnalysisDetail;
  offset: number;
  onPage: (offset: number) => void;
}

function Detail({ detail, offset, onPage }: DetailProps) {
  const { feature, failureCoverage, coverageSince, totals, daily } = detail;
  // The leading 0 gives an empty list a peak of 0; without it Math.max would return -Infinity.
  // Successes of 3, 8 and 5 give 8.
  const peak = Math.max(0, ...daily.map(({ successes }) => successes));
  // The chart plots successes alone, with failures and reached teachers left to the tooltip. The
  // axis drops the first five characters of the date, so a day written as 2030-04-09 shows as
  // 04-09, while the tooltip keeps it whole and the key stays unique per date.
  return (
    <div className="flex flex-col gap-4">
      <div>
        <h3 className="font-semibold text-ink text-lead">{feature.label}</h3>
        <p className="text-ink-3 text-note">
          失败覆盖：{failureCoverageLabel(failureCoverage)}
          {coverageSince ? `（自 ${momentText(coverageSince)}）` : null}
        </p>
      </div>
      <DetailMetricTiles
        items={[
          { label: '成功操作', value: formatMetricNumber(totals.successes) },
          { label: '明确失败', value: failuresText(totals.failures) },
          {
            label: '触达 / 重复教师',
            value: `${formatMetricNumber(totals.reachedTeachers)} / ${formatMetricNumber(totals.repeatUsers)}`,
          },
        ]}
      />
      <MiniChart
        title="每日成功操作"
        peakLabel={`峰值 ${formatMetricNumber(peak)}`}
        emptyLabel="窗口内没有已提交的成功操作。"
        points={daily.map(({ date, successes, failures, reachedTeachers }) => ({
          key: date,
          value: successes,
          axisLabel: date.slice(5),
          tooltipTitle: date,
          tooltipRows: [
            { label: '成功操作', value: formatMetricNumber(successes) },
            { label: '明确失败', value: failuresText(failures) },
            { label: '触达教师', value: formatMetricNumber(reachedTeachers) },
          ],
        }))}
      />
      <Teachers detail={detail} offset={offset} onPage={onPage} />
    </div>
  );
}

/**
 * The total covers the whole window, while items hold just the page that was loaded. With 120
 * teachers and an offset of 100, the table has 20 rows and the heading still says 120. The empty
 * text depends on the items, so an offset past the end shows it too. The pager stays outside that
 * choice, which leaves a way back from such a page.
 */
function Teachers({ detail: { users }, offset, onPage }: DetailProps) {
  return (
    <section>
      <h3 className="flex items-baseline gap-2 font-semibold text-ink text-small">
        教师明细 <span className="font-normal text-ink-3 text-note">{formatMetricNumber(users.total)} 人</span>
      </h3>
      {users.items.length === 0 ? (
        <p className="py-6 text-center text-ink-3 text-small">窗口内没有相关功能事件。</p>
      ) : (
        <Table scroll dense className="min-w-[480px]">
          <thead>
            <tr>
              <th>教师</th>
              <th data-number>成功</th>
              <th data-number>失败</th>
              <th>最近使用</th>
            </tr>
          </thead>
          <tbody>
            {users.items.map(({ userId, displayName, successes, failures, lastSeenAt }) => (
              <tr key={userId}>
                <td>
                  <UserLink userId={userId}>
                    {displayName} #{userId}
                  </UserLink>
                </td>
                <td data-number>{formatMetricNumber(successes)}</td>
                <td data-number>{failuresText(failures)}</td>
                <td>{momentText(lastSeenAt)}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
      <div className="mt-3">
        <PageSteps label="教师明细分页" offset={offset} limit={PAGE} total={users.total} onChange={onPage}>
          {positionsText(offset, users.items.length, users.total)}
        </PageSteps>
      </div>
    </section>
  );
}
