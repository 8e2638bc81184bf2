/*
 * Fetches the daily-work context, read by the `dailyWorkContext` schema.
 */
import { readDailyWork } from '#core/request/daily-work.ts';
import { dailyWorkContext } from '../contract/daily-work-context.ts';

export const fetchDailyWorkContext = (signal?: AbortSignal) => readDailyWork(dailyWorkContext, 'context', { signal });
