// Plain JavaScript, run as it stands in a thread of its own: a rule such as "each 30th of February" is looked for without
// end, and only the end of its thread stops that.
import { parentPort, workerData } from 'node:worker_threads';
import ICAL from 'ical.js';

/** @typedef {{ calendar: string, earliest: string, horizon: string }} Wanted The days between which events are wanted. */
/** @typedef {{ uid: string, title: string, startsAt: string, endsAt: string, isAllDay: boolean }} FoundEvent */

const MOST_EVENTS = 2_000;
const MOST_REPEATS = 1_000;

/** A day, a time without a zone, or an instant. @param {ICAL.Time} time */
function timeText(time) {
  const isInstant = !time.isDate && time.zone?.tzid !== 'floating';
  return isInstant ? time.toJSDate().toISOString() : time.toString();
}

/**
 * The times of an event: one, or those of its repetitions that lie before `horizon`.
 * @param {ICAL.Event} event
 * @param {string} horizon
 * @returns {Generator<{ startDate: ICAL.Time, endDate: ICAL.Time }, void>}
 */
function* occurrencesOf(event, horizon) {
  if (!event.isRecurring()) {
    yield event;
    return;
  }
  const repeats = event.iterator();
  for (let count = 0; count < MOST_REPEATS; count++) {
    const next = repeats.next();
    if (!next || next.toString() > horizon) return;
    yield event.getOccurrenceDetails(next);
  }
}

/** @param {Wanted} wanted @returns {FoundEvent[]} */
function readCalendar({ calendar, earliest, horizon }) {
  /** @type {FoundEvent[]} */
  const found = [];
  for (const component of new ICAL.Component(ICAL.parse(calendar)).getAllSubcomponents('vevent')) {
    const event = new ICAL.Event(component);
    const isCalledOff = component.getFirstPropertyValue('status') === 'CANCELLED';
    if (!event.startDate || !event.summary || isCalledOff) continue;
    for (const { startDate, endDate } of occurrencesOf(event, horizon)) {
      const startsAt = timeText(startDate);
      const endsAt = timeText(endDate);
      if (endsAt < earliest || startsAt > horizon) continue;
      found.push({ uid: event.uid, title: event.summary, startsAt, endsAt, isAllDay: startDate.isDate });
      if (found.length >= MOST_EVENTS) return found;
    }
  }
  return found;
}

parentPort?.postMessage(readCalendar(workerData));
