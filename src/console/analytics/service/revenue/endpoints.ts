/*
 * Answers operators' questions about revenue with zeros and empty lists, without touching the
 * database. The queries are still checked, and the summary still follows the window asked for,
 * with one entry for each of its days.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { beijingToday } from '../../../model/formats.ts';
import { forOperators } from '../../../service/rights.ts';
import type { RevenueDetail, RevenueSummary } from '../../contract/revenue.ts';
import { daysUntil } from '../days.ts';
import { calendarDay, numberOf } from '../windows.ts';

const REVENUE = '/api/kelvo/v1/platform/revenue';

const Window = z.object({ days: numberOf([7, 30, 90], 30) });
const Slice = Window.extend({ date: calendarDay.optional(), packageCode: z.string().max(64).optional() });

/**
 * Used for the window as a whole and spread into each day, so both have the same four figures.
 */
const nothing = { paidAmountFen: 0, paidOrders: 0, pointsSpent: 0, pointsOrders: 0 };

/** Nothing is sold here: no payment, no order, no points. */
const summary = (days: number): RevenueSummary => ({
  windowDays: days,
  generatedAt: new Date().toISOString(),
  lifetime: { paidAmountFen: 0, paidOrders: 0, payingUsers: 0, pointsSpent: 0 },
  window: nothing,
  conversion: { createdInWindow: 0, paidOfThose: 0 },
  byStatus: {},
  daily: daysUntil(beijingToday(), days).map((date) => ({ date, ...nothing })),
  byPackage: [],
});

/**
 * One object can serve all requests, as nothing in it depends on the query.
 */
const emptySlice: RevenueDetail = { totals: { paidOrders: 0, paidAmountFen: 0, payingUsers: 0 }, orders: [] };

export function revenueEndpoints(api: Api) {
  api.get(REVENUE, { ...forOperators, query: Window }, ({ query }) => summary(query.days));
  api.get(`${REVENUE}/detail`, { ...forOperators, query: Slice }, () => emptySlice);
}
