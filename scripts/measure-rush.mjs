// How many requests a second a large school's installation answers at 7:40, when 250 teachers begin, and how many
// openings of the workbench:  node scripts/measure-rush.mjs http://127.0.0.1:4173 [http://127.0.0.1:4174 …]
import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';

const TEACHERS = 250;
const SECONDS = 6;
/** The slowest of a hundred. */
const MOST_MS = 250;
const STEP = 1.2;
const origins = process.argv.slice(2);
const ROSTER = '/api/kelvo/v1/roster';
const DAILY_WORK = '/api/kelvo/v1/daily-work';
/**
 * The clock is put forward eight hours before the UTC day is read, which gives the day at UTC+8:
 * at 7:40 there, UTC is still at 23:40 of the day before.
 */
const today = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10);

let turn = 0;
async function ask({ place, accountId }, path, body) {
  // Origins take turns across all callers, so at least one must be given. With two, call 1 goes to
  // the second and call 2 to the first.
  turn += 1;
  const answer = await fetch(origins[turn % origins.length] + path, {
    method: body ? 'POST' : 'GET',
    headers: {
      cookie: `kelan_session=large-school-${place}`,
      ...(accountId && { 'x-kelvo-account-context': accountId }),
      ...(body && { 'content-type': 'application/json', 'idempotency-key': randomUUID() }),
    },
    body: body && JSON.stringify(body),
  });
  // The body is read to its end before the status is judged, so a measured wait covers the whole
  // answer and an error can quote its beginning.
  const text = await answer.text();
  if (!answer.ok) throw new Error(`${path}: ${answer.status} ${text.slice(0, 200)}`);
  return text;
}
const read = async (person, path) => JSON.parse(await ask(person, path)).data;

const rollOf = (classId) => `${DAILY_WORK}/classes/${classId}/attendance?date=${today}&sessionKey=morning`;

async function meet(place) {
  const { accounts } = await read({ place }, `${ROSTER}/accounts`);
  const person = { place, accountId: accounts[0].id };
  const classes = await read(person, `${ROSTER}/classes`);
  // The remainder spreads the teachers over the classes: with 30 classes, place 30 gets index 0
  // and place 31 index 1.
  const classId = classes[place % classes.length].id;
  const roll = await read(person, rollOf(classId));
  return { ...person, classId, studentIds: roll.map(({ studentId }) => studentId) };
}

/** Four reads and a write: the pupils, the roll, praise, notices, and the roll saved. */
const WORK = [
  (person) => ask(person, `${ROSTER}/classes/${person.classId}/students?status=ACTIVE`),
  (person) => ask(person, rollOf(person.classId)),
  (person) => ask(person, `${DAILY_WORK}/classes/${person.classId}/growth-balances`),
  (person) => ask(person, '/api/notifications?limit=100'),
  async (person) => {
    const { classId, studentIds } = person;
    // Version 0 in each row goes with the fresh sessionKey below, which also keeps the save apart
    // from the morning roll that is read.
    const rows = studentIds.map((studentId) => ({ studentId, status: 'PRESENT', expectedVersion: 0 }));
    await ask(person, `${DAILY_WORK}/attendance:batch`, {
      classId,
      date: today,
      sessionKey: `rush-${randomUUID()}`,
      rows,
    });
  },
];

const open = (person) => ask({ place: person.place }, '/workbench/');

/** So many a second, whether the earlier ones are answered or not. */
async function rush(people, works, rate) {
  const waits = [];
  const asked = [];
  const from = performance.now();
  for (let count = 0; count < rate * SECONDS; count++) {
    // Counted from the start and not from the last request, so that delays do not add up: at 40 a
    // second, count 3 is due after 75 ms.
    const due = from + (count * 1000) / rate;
    await pause(Math.max(0, due - performance.now()));
    const work = works[count % works.length](people[count % people.length]);
    // The wait runs from the due time, so a request that was sent late is charged for its lateness
    // too.
    asked.push(work.then(() => waits.push(performance.now() - due)));
  }
  await Promise.all(asked);
  waits.sort((a, b) => a - b);
  // At 40 a second there are 240 waits: the median is at index 120, the slow one at 237, with two
  // above it.
  return { median: waits[waits.length >> 1], slow: waits[Math.floor(waits.length * 0.99)] };
}

async function findMost(name, people, works, first) {
  await rush(people, works, first); // warm
  let most = 0;
  // From 40 the rates go on to 48, 58 and 70. `first` must be at least 3, since 2 × 1.2 rounds
  // back to 2 and the rate would stand still.
  for (let rate = first; ; rate = Math.round(rate * STEP)) {
    const { median, slow } = await rush(people, works, rate);
    console.log(
      `  ${String(rate).padStart(4)} a second: median ${median.toFixed(0)} ms, 99 % under ${slow.toFixed(0)} ms`,
    );
    if (slow > MOST_MS) break;
    most = rate;
  }
  console.log(`${name}: ${most} a second with 99 % under ${MOST_MS} ms`);
}

const people = [];
for (let place = 1; place <= TEACHERS; place++) people.push(await meet(place));
await findMost('requests', people, WORK, 40);
await findMost('openings of the workbench', people, [open], 8);
