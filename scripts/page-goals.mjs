// Holds what measure-pages.mjs has measured against the most that the workbench may take.

const FIRST_SCREEN = 'usable, empty cache, ms';
const figure = (label) => (figures) => figures[label];
/** Of what a bare page takes with an empty cache, in the same run: times differ from machine to machine. */
const times = (label) => (figures, bare) => figures[label] / bare[FIRST_SCREEN];
const longestTask = (figures) =>
  Math.max(...[1, 2, 3].map((way) => figures[`navigation ${way}, first time, longest task, ms`]));

/** What is judged, how it is found in the figures of a run, and the most for a slow and for a plain computer. */
const GOALS = [
  ['JavaScript until the first screen is usable, kB', figure('JavaScript until usable, kB'), 185, 185],
  ['everything until then, kB', figure('everything until usable, kB'), 250, 250],
  ['first screen usable, empty cache, ×', times(FIRST_SCREEN), 1.9, 2.0],
  ['first screen usable, warm cache, ×', times('usable, warm cache, ms'), 1.7, 1.8],
  ["today's lessons in sight, empty cache, ×", times("today's lessons, empty cache, ms"), 2.0, 2.0],
  ["her todos and the class's figures in sight, ×", times("todos and the class's figures, empty cache, ms"), 2.5, 2.5],
  ['to a list, first time, ×', times('navigation 1, first time, ms'), 1.0, 1.0],
  ['to one record, first time, ×', times('navigation 2, first time, ms'), 0.5, 0.45],
  ['back to a screen seen before, ×', times('navigation 3, first time, ms'), 0.4, 0.45],
  ['longest task on these ways, ms', longestTask, 120, 50],
];

const median = (numbers) => numbers.toSorted((a, b) => a - b)[numbers.length >> 1];

/** `results` as `--json` writes them: setting → page → figures of each run. */
export function printGoals(results, workbench, barePage) {
  console.log(`\n× the bare page with an empty cache${' '.repeat(17)}slow  at most       plain  at most`);
  for (const [name, judge, ...most] of GOALS) {
    const cells = Object.values(results).map((byPage, setting) => {
      const value = median(byPage[workbench].map((figures, run) => judge(figures, byPage[barePage][run])));
      const shown = value.toFixed(name.endsWith('×') ? 2 : 0).padStart(8);
      return `${shown} ${String(most[setting]).padStart(8)} ${value > most[setting] ? '✗' : ' '}`;
    });
    console.log(name.padEnd(48), cells.join('  '));
  }
}
