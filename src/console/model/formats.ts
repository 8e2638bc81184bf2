/*
 * Turns amounts, figures and times into the texts that the console shows. The formatters are built
 * once and shared by all calls. Some times are given by the clock of Shanghai, others by that of
 * the reader's device, so the choice of function decides which hour is seen.
 */
import { padTwoDigits } from '#core/time/school-dates.ts';

const yuan = new Intl.NumberFormat('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** 123456 fen are 1,234.56 yuan; the sign of the currency stands elsewhere. */
export const formatFenAsYuan = (fen: number) => yuan.format(fen / 100);

/**
 * One decimal at most: 12.34 becomes 12.3, and 12 stays 12.
 */
const figure = new Intl.NumberFormat('zh-CN', { maximumFractionDigits: 1 });

/** A figure that is not known is no 0. */
export const formatMetricNumber = (value: number | null | undefined) => (value == null ? '—' : figure.format(value));

const moment = new Intl.DateTimeFormat('zh-CN', {
  timeZone: 'Asia/Shanghai',
  dateStyle: 'short',
  timeStyle: 'medium',
  hourCycle: 'h23',
});

/**
 * An empty value is turned into NaN first, since `new Date(null)` would be 1970. The number 0
 * gives the dash too.
 */
export function formatBeijingTime(time: string | number | Date | null | undefined): string {
  const at = new Date(time || Number.NaN);
  return Number.isNaN(at.getTime()) ? '—' : moment.format(at);
}

/**
 * No dash here: `format` throws a RangeError for a time that can't be read.
 */
const localMoment = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'short', timeStyle: 'medium' });

/** By the clock of the reader. */
export const formatLocalTime = (time: string) => localMoment.format(new Date(time));

const shortLocalMoment = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'short', timeStyle: 'short' });

export function formatShortLocalTime(time: string | null | undefined): string {
  const at = new Date(time || Number.NaN);
  return Number.isNaN(at.getTime()) ? '—' : shortLocalMoment.format(at);
}

export const formatHourLabel = (hour: number) => `${padTwoDigits(hour)}:00`;
/**
 * The end is the next full hour: 8 gives 08:00–09:00.
 */
export const formatHourRange = (hour: number) => `${formatHourLabel(hour)}–${formatHourLabel(hour + 1)}`;

/** The Beijing calendar day of an instant, as 2026-05-12. */
export const beijingToday = (instant = Date.now()) => new Date(instant + 8 * 3_600_000).toISOString().slice(0, 10);
