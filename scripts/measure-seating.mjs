// Plans for 160 made-up classes, 20 of each kind: how many are found, how good they are and how long they take.
import { runnerImport } from 'vite';

const CLASSES = 20;
/**
 * Vite turns the TypeScript into something Node can run, without the project's own configuration.
 * The path starts at the working directory, so the script has to be run from the root of the
 * project.
 */
const load = async (name) =>
  (await runnerImport(`./src/seating/model/${name}.ts`, { configFile: false, logLevel: 'error' })).module;
const { BENCHMARK_SETS, benchmarkClass } = await load('benchmark-classes');
const { solveSeating } = await load('solve-seating');
const { solveCandidates } = await load('solve-candidates');
const { exactScore } = await load('score');
const { createSeededRandom, seededShuffle } = await load('seeded-random');

const classesOf = ({ students, rules }) =>
  Array.from({ length: CLASSES }, (_, index) => benchmarkClass(students, rules, index + 1));
const mean = (values) => values.reduce((sum, value) => sum + value, 0) / values.length;

/**
 * `work` must be synchronous, for a promise would be timed before it had settled. `result` has to
 * stand before `ms`, since the properties are evaluated in that order.
 */
function timed(work) {
  const from = performance.now();
  return { result: work(), ms: performance.now() - from };
}

/** The best of all random plans that can be made in a second, whatever the required rules say. */
function bestOfChance(input) {
  // The seed fixes the order in which plans are tried, but how many fit into the second depends on
  // the machine.
  const random = createSeededRandom(input.request.seed);
  const seatIds = input.layout.seats.filter(({ active }) => active).map(({ seatId }) => seatId);
  const until = performance.now() + 1000;
  let best = 0;
  while (performance.now() < until) {
    // Student number n gets seat number n of the shuffled list, and seats left over stay empty.
    // There must be at least as many active seats as students.
    const seats = seededShuffle(seatIds, random);
    const plan = input.request.studentIds.map((studentId, index) => ({
      studentId,
      seatId: seats[index],
      locked: false,
    }));
    best = Math.max(best, exactScore(input, plan));
  }
  return Math.round(best);
}

console.log(`\nseats for ${CLASSES} classes            students  solved  score  median   worst`);
for (const set of BENCHMARK_SETS) {
  const runs = classesOf(set).map((input) => timed(() => solveSeating(input)));
  // Only solved classes count for the score, while the times below include the unsolved ones. If
  // none is solved, the mean is NaN.
  const scores = runs.filter(({ result }) => result.status === 'feasible').map(({ result }) => result.score);
  // Sorted for the columns below: of 20 times, index 10 is shown as the median and the last as the
  // worst. CLASSES must be even for that index to exist.
  const times = runs.map(({ ms }) => ms).sort((a, b) => a - b);
  const columns = [
    String(set.students).padStart(4),
    String(scores.length).padStart(9),
    mean(scores).toFixed(1).padStart(8),
    `${times[CLASSES / 2].toFixed(0).padStart(5)} ms`,
    `${times.at(-1).toFixed(0).padStart(4)} ms`,
  ];
  console.log(set.name.padEnd(36), ...columns);
}

// Chance takes a full second for each class, so these two sets alone need some 40 seconds for it.
for (const set of BENCHMARK_SETS.slice(0, 2)) {
  const inputs = classesOf(set);
  const three = inputs.map((input) => timed(() => solveCandidates(input, 3)).ms).sort((a, b) => a - b);
  console.log(
    `${set.students} students: three plans in ${three[CLASSES / 2].toFixed(0)} ms;`,
    `the best of one second of chance scores ${mean(inputs.map(bestOfChance)).toFixed(1)}`,
  );
}
