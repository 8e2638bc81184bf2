/*
 * Ranks a class by the balances that the page already holds, or by those of a period, which are
 * loaded here. For TOTAL no request is made and the page's own state decides; for other periods
 * the load and its silent refresh share one cache key, so a refresh replaces the rows on show.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { useSilentRefresh } from '#core/request/use-silent-refresh.ts';
import { listGrowthBalancesForPeriod } from '../../../client/growth-ledger.ts';
import type { GrowthBalance } from '../../../contract/growth-ledger.ts';
import { sortBalances } from '../../../model/growth-balances.ts';
import type { RankingMode, RankingPeriod } from '../../../model/ranking.ts';
import type { GrowthPage } from '../use-growth-page.ts';

/**
 * One array for all renders: a new [] each time would change the dependency of useMemo and sort
 * again on every render.
 */
const NO_BALANCES: GrowthBalance[] = [];

/**
 * Either measure is enough, whichever mode is on show: 0 growth with 5 星粒 counts as data.
 */
const hasMoved = ({ growthValueBalance, beanBalance }: GrowthBalance) => growthValueBalance !== 0 || beanBalance !== 0;

/** The class in its order: by all that was ever booked, or by what a period brought. */
export function useRanking(page: GrowthPage, mode: RankingMode, period: RankingPeriod) {
  const queries = useQueryClient();
  const { classId } = page;
  const isTotal = period === 'TOTAL';
  const key = ['growth', 'ranking', classId, period];
  const read = async (signal: AbortSignal) => (isTotal ? [] : listGrowthBalancesForPeriod(classId, period, signal));
  const load = useLoad(key, read, classId !== '' && !isTotal);
  useSilentRefresh(
    async (signal) => {
      const fresh = await read(signal);
      // A refresh that was called off meanwhile must not write its answer into the cache.
      if (!signal.aborted) queries.setQueryData(key, fresh);
    },
    page.isCalm && !isTotal && !load.isFetching,
  );

  const balances = isTotal ? page.balances : (load.data ?? NO_BALANCES);
  return {
    balances,
    ranked: useMemo(() => sortBalances(balances, mode), [balances, mode]),
    isLoading: page.isLoading || (!isTotal && load.isLoading),
    hasFailed: Boolean(page.problem) || (!isTotal && load.isError),
    hasData: isTotal || balances.some(hasMoved),
  };
}
