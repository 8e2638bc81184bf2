/*
 * Compares the classes of the current sample, once as a table of figures and once as bars by rank.
 * Both components spread the same sample tuple into a model function and memoize on the tuple's
 * identity, so the work is repeated only when the analysis hands over a new tuple. Neither sorts:
 * the order on screen is the one the model returns. An empty result gives one line of text in
 * place of the rows.
 */
import { useMemo } from 'react';
import { Table } from '#core/kit/Table.tsx';
import { computeClassComparison, computeClassStandings } from '../../../../model/statistics/class-comparison.ts';
import { formatRate, formatValue } from '../../../../model/statistics/score-rows.ts';
import type { Analysis } from '../use-analysis.ts';

/**
 * The class name is the React key of a row, so the model has to return each name only once.
 */
export function ClassComparison({ analysis: { sample } }: { analysis: Analysis }) {
  const classes = useMemo(() => computeClassComparison(...sample), [sample]);
  return (
    <Table scroll dense className="border-line border-t">
      <thead>
        <tr>
          <th>班级</th>
          <th data-number>实考 / 总数</th>
          <th data-number>平均分</th>
          <th data-number>及格率</th>
          <th data-number>优秀率</th>
        </tr>
      </thead>
      <tbody>
        {classes.map(({ className, present, total, mean, passRate, excellentRate }) => (
          <tr key={className}>
            <th scope="row">{className}</th>
            <td data-number>
              {present} / {total}
            </td>
            <td data-number className="font-semibold text-ink">
              {formatValue(mean)}
            </td>
            <td data-number>{formatRate(passRate)}</td>
            <td data-number>{formatRate(excellentRate)}</td>
          </tr>
        ))}
        {classes.length === 0 ? (
          <tr>
            <td colSpan={5}>暂无可比较数据。</td>
          </tr>
        ) : null}
      </tbody>
    </Table>
  );
}

/**
 * The bar's width is (total - rank + 1) / total. With a total of 4, rank 1 fills 100%, rank 2
 * fills 75% and rank 4 still fills 25%, so the last place keeps a visible bar. A null rank gets no
 * width and a dash, while its mean is still printed.
 */
export function ClassStandings({ analysis: { sample } }: { analysis: Analysis }) {
  const standings = useMemo(() => computeClassStandings(...sample), [sample]);
  return (
    <ol className="border-line border-t px-5 py-3 max-md:px-4">
      {standings.map(({ className, rank, total, mean }) => (
        <li key={className} className="flex min-h-9 items-center gap-3 text-small">
          <span className="w-20 shrink-0 text-ink">{className}</span>
          <span className="relative h-5 min-w-0 flex-1 overflow-hidden rounded-stamp bg-sunken text-badge">
            <span
              className="absolute inset-y-0 left-0 bg-primary-soft"
              style={{ width: rank === null ? 0 : `${((total - rank + 1) / total) * 100}%` }}
            />
            <span className="relative px-2 leading-5">{rank === null ? '—' : `第 ${rank} 名`}</span>
          </span>
          <span className="shrink-0 text-right">{formatValue(mean)} 分</span>
        </li>
      ))}
      {standings.length === 0 ? <li className="text-small">暂无可比较数据。</li> : null}
    </ol>
  );
}
