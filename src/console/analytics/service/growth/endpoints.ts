/*
 * Binds the growth routes to the functions that answer them, all with the rights of operators.
 * Queries are checked against a schema before they reach a function.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { forOperators } from '../../../service/rights.ts';
import { calendarDay, numberOf } from '../windows.ts';
import { activationOverview } from './activation.ts';
import { channelAttribution } from './channels.ts';
import { platformGrowth } from './growth.ts';
import { growthDetail } from './growth-detail.ts';

const PLATFORM = '/api/kelvo/v1/platform';

/**
 * The two series are the two cases that `growthDetail` tells apart.
 */
const Bar = z.object({ series: z.enum(['activeTeachers', 'newUsers']), date: calendarDay });
/**
 * Each length has a kept answer of its own, so a short list also limits how many are kept.
 */
const Window = z.object({ windowDays: numberOf([7, 30, 90], 30) });

export function growthEndpoints(api: Api) {
  api.get(`${PLATFORM}/growth`, forOperators, ({ db }) => platformGrowth(db));
  api.get(`${PLATFORM}/growth/detail`, { ...forOperators, query: Bar }, ({ db, query }) => growthDetail(db, query));
  api.get(`${PLATFORM}/activation`, forOperators, ({ db }) => activationOverview(db));
  api.get(`${PLATFORM}/channel-attribution`, { ...forOperators, query: Window }, ({ db, query }) =>
    channelAttribution(db, query.windowDays),
  );
}
