// Plain JavaScript, run as it stands in a thread of its own: a rule such as "each 30th of February" is looked for without
// end, and only the end of its thread stops that.
import { parentPort, workerData } from 'node:worker_threads';
import ICAL from 'ical.js';

/** @typedef {{ calendar: string, earliest: string, horizon: string }} Wanted The days between which events are wanted. */
/** @typedef {{ uid: string, title: string, startsAt: string, endsAt: string, isAllDay: boolean }} FoundEvent */

const MOST_EVENTS = 2_000;
/** Of one event between the wanted days. */
const MOST_REPEATS = 1_000;
/** Of all events, since they began. */
const MOST_STEPS = 100_000;

/** A time zone that a calendar names without describing it. */
class NamedZone extends ICAL.Timezone {
  /** @param {string} tzid */
  constructor(tzid) {
    super({ tzid });
    // The Swedish write a time as 2026-09-01 08:00:00.
    this.format = new Intl.DateTimeFormat('sv-SE', { timeZone: tzid, dateStyle: 'short', timeStyle: 'medium' });
  }

  /** By how many seconds clocks there are ahead when they show this. @override @param {ICAL.Time} shown */
  utcOffset({ year, month, day, hour, minute, second }) {
    const time = Date.UTC(year, month - 1, day, hour, minute, second);
    /** @param {number} instant */
    const aheadAt = (instant) => Date.parse(`${this.format.format(instant).replace(' ', 'T')}Z`) - instant;
    return aheadAt(time - aheadAt(time)) / 1000;
  }
}

/** Those that nobody knows stay as they are: times without a zone. @param {string} calendar */
function registerNamedZones(calendar) {
  for (const [, tzid = ''] of new Set(calendar.match(/(?<=;TZID=)("[^"]*"|[^:;]*)/g)).entries()) {
    const name = tzid.replaceAll('"', '');
    try {
      if (!ICAL.TimezoneService.has(name)) ICAL.TimezoneService.register(new NamedZone(name), name);
    } catch (error) {
      if (!(error instanceof RangeError)) throw error;
    }
  }
}

/** A day, a time without a zone, or an instant. @param {ICAL.Time} time */
function timeText(time) {
  const isInstant = !time.isDate && time.zone?.tzid !== 'floating';
  return isInstant ? time.toJSDate().toISOString() : time.toString();
}

/** @param {ICAL.Event} event */
const isCalledOff = ({ component }) => component.getFirstPropertyValue('status') === 'CANCELLED';

/**
 * Repeats before it are long over, unless one of them was moved. To work out the details of each takes half of the time.
 * @param {ICAL.Event} event @param {string} earliest
 */
function firstWanted({ duration, rangeExceptions }, earliest) {
  if (rangeExceptions.length > 0) return '';
  const first = ICAL.Time.fromDateString(earliest);
  first.addDuration(ICAL.Duration.fromSeconds(-duration.toSeconds() - 86_400));
  return first.toString();
}

/** @param {Wanted} wanted @returns {FoundEvent[]} */
function readCalendar({ calendar, earliest, horizon }) {
  registerNamedZones(calendar);
  const components = new ICAL.Component(ICAL.parse(calendar)).getAllSubcomponents('vevent');
  /** What single repeats of an event have in place of it. @type {Map<unknown, ICAL.Component[]>} */
  const exceptions = new Map();
  for (const component of components.filter((one) => one.hasProperty('recurrence-id'))) {
    const uid = component.getFirstPropertyValue('uid');
    exceptions.set(uid, [...(exceptions.get(uid) ?? []), component]);
  }
  const events = components
    .filter((component) => !component.hasProperty('recurrence-id'))
    .map((component) => {
      const uid = component.getFirstPropertyValue('uid');
      const own = exceptions.get(uid) ?? [];
      exceptions.delete(uid);
      return new ICAL.Event(component, { exceptions: own });
    });
  // The others belong to no event that is there, and stand for themselves.
  for (const component of [...exceptions.values()].flat()) events.push(new ICAL.Event(component));

  /** @type {FoundEvent[]} */
  const found = [];
  let steps = 0;

  /** Says whether it lies between the wanted days. @param {{ item: ICAL.Event, startDate: ICAL.Time, endDate: ICAL.Time }} one */
  function take({ item, startDate, endDate }) {
    const startsAt = timeText(startDate);
    const endsAt = timeText(endDate);
    if (endsAt < earliest || startsAt > horizon) return false;
    if (item.summary && !isCalledOff(item)) {
      found.push({ uid: item.uid, title: item.summary, startsAt, endsAt, isAllDay: startDate.isDate });
    }
    return true;
  }

  for (const event of events) {
    if (!event.startDate || isCalledOff(event)) continue;
    if (!event.isRecurring()) {
      take({ item: event, startDate: event.startDate, endDate: event.endDate });
      continue;
    }
    const repeats = event.iterator();
    const first = firstWanted(event, earliest);
    for (let taken = 0; taken < MOST_REPEATS && steps < MOST_STEPS && found.length < MOST_EVENTS; steps++) {
      const next = repeats.next();
      if (!next || next.toString() > horizon) break;
      if (next.toString() < first && !(next.toString() in event.exceptions)) continue;
      if (take(event.getOccurrenceDetails(next))) taken++;
    }
  }
  return found.slice(0, MOST_EVENTS);
}

parentPort?.postMessage(readCalendar(workerData));
