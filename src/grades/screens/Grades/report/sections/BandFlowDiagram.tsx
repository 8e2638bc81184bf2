/*
 * Draws how students moved between score bands from one exam to the next, and lists those behind a
 * chosen ribbon. The selection is held by the caller: the diagram receives it and reports presses
 * through onSelect, and the list gets the flow to show and asks to be closed through onClose.
 * Bars, labels and ribbons all take their places from the same two x positions and from yOf, so
 * they move together when these change.
 */
import type { KeyboardEvent } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { type BandFlow, flowKey, SCORE_BANDS, type ScoreBand } from '../../../../model/statistics/score-progress.ts';
import { NothingToShow } from '../AnalysisSection.tsx';
import type { Analysis } from '../use-analysis.ts';

/**
 * Colours both the bars at the ends and the gradients of the ribbons; the Record type demands an
 * entry for every band.
 */
const BAND_COLOURS: Record<ScoreBand, string> = {
  '0–59%': '#fb7185',
  '60–69%': '#f59e0b',
  '70–79%': '#facc15',
  '80–89%': '#38bdf8',
  '90–100%': '#34d399',
};
/**
 * In units of the 760 × 260 viewBox, not in pixels. The space outside LEFT and RIGHT holds the
 * band labels.
 */
const LEFT = 140;
const RIGHT = 620;
/** How far a curve runs straight on from each end. */
const BEND = 0.42 * (RIGHT - LEFT);
/**
 * The middle of a band's slot: slots are 41.6 high and start at 28, below the headings. Index 0
 * gives 28 + 20.8 = 48.8 and index 4 gives 215.2, so the order of SCORE_BANDS is the order from
 * top to bottom.
 */
const yOf = (band: ScoreBand) => 28 + 41.6 * (SCORE_BANDS.indexOf(band) + 0.5);

/** Who went from which band into which: a ribbon for each way, the wider the more students took it. */
export function BandFlowDiagram({
  flows,
  selected,
  onSelect,
}: {
  flows: readonly BandFlow[];
  /**
   * Compared by identity, so it must be one of the objects in flows. An equal copy would mark no
   * ribbon as selected and make all of them faint.
   */
  selected: BandFlow | undefined;
  onSelect: (flow: BandFlow) => void;
}) {
  if (flows.length === 0) return <NothingToShow>选择一场对比考试后显示分数段流动。</NothingToShow>;
  // The 1 keeps the division below from being by zero. Widths run from 2.5 up to 15.5 for the
  // largest flow: with a largest of 20, a flow of 5 gets 2.5 + 13 × 5 / 20 = 5.75.
  const largest = Math.max(1, ...flows.map(({ count }) => count));
  // The gradients are laid out in user space because a ribbon between equal bands is a flat line:
  // its bounding box has no height, and a gradient measured by that box wouldn't be painted. The
  // bars come after the ribbons in the SVG, so they are painted over the ribbons' round ends.
  return (
    <div className="px-5 pb-4 max-md:px-4">
      <div className="overflow-x-auto">
        {/* biome-ignore lint/a11y/useSemanticElements: a drawing whose parts can be pressed */}
        <svg role="group" aria-label="分数段流动图" viewBox="0 0 760 260" className="h-65 w-full min-w-170">
          <defs>
            {SCORE_BANDS.map((band, index) => (
              <linearGradient key={band} id={`flow-to-${index}`} gradientUnits="userSpaceOnUse" x1={LEFT} x2={RIGHT}>
                <stop offset="0" stopColor={BAND_COLOURS[band]} stopOpacity="0.28" />
                <stop offset="0.5" stopColor={BAND_COLOURS[band]} stopOpacity="0.8" />
                <stop offset="1" stopColor={BAND_COLOURS[band]} stopOpacity="0.42" />
              </linearGradient>
            ))}
          </defs>
          <g className="fill-ink-3 text-note">
            <text x={LEFT} y="15" textAnchor="middle">
              上次考试
            </text>
            <text x={RIGHT} y="15" textAnchor="middle">
              本次考试
            </text>
          </g>
          {flows.map((flow) => (
            <Ribbon
              key={flowKey(flow)}
              flow={flow}
              width={Math.max(2.5, 2.5 + (13 * flow.count) / largest)}
              isSelected={flow === selected}
              isFaint={selected !== undefined && flow !== selected}
              onSelect={onSelect}
            />
          ))}
          {SCORE_BANDS.map((band) => (
            <g key={band} className="fill-ink-2 text-note">
              {[LEFT - 7, RIGHT].map((x) => (
                <rect
                  key={x}
                  x={x}
                  y={yOf(band) - 16}
                  width="7"
                  height="32"
                  rx="3"
                  opacity="0.9"
                  fill={BAND_COLOURS[band]}
                />
              ))}
              <text x={LEFT - 15} y={yOf(band) + 4} textAnchor="end">
                {band}
              </text>
              <text x={RIGHT + 15} y={yOf(band) + 4}>
                {band}
              </text>
            </g>
          ))}
        </svg>
      </div>
      <p className="text-ink-3 text-note">色带越粗代表人数越多，点击色带查看具体学生</p>
    </div>
  );
}

/**
 * A ribbon is a single stroked curve without fill, and its width is the stroke's. It takes the
 * gradient of the target band, so its colour tells where the students ended up; the index in the
 * gradient's id must be formed as in the defs of the diagram.
 */
function Ribbon({
  flow,
  width,
  isSelected,
  isFaint,
  onSelect,
}: {
  flow: BandFlow;
  width: number;
  isSelected: boolean;
  isFaint: boolean;
  onSelect: (flow: BandFlow) => void;
}) {
  const { sourceBand, targetBand, count } = flow;
  // The curve's control points lie at the height of their own ends, so it leaves and arrives
  // level. BEND is 0.42 × 480 = 201.6, which puts them at x 341.6 and 418.4. From index 1 to index
  // 3 it goes from y 90.4 to 173.6.
  const [from, to] = [yOf(sourceBand), yOf(targetBand)];
  // Both the accessible name and the tooltip, so everyone gets the same words.
  const name = `${sourceBand}流向${targetBand}，${count}人`;
  // The role alone brings no keyboard behaviour: on a path, unlike on a real button, Enter and
  // Space cause no click.
  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Otherwise Space would scroll the page as well.
    event.preventDefault();
    onSelect(flow);
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: SVG has no button
    <path
      role="button"
      tabIndex={0}
      aria-label={name}
      aria-pressed={isSelected}
      data-tooltip={name}
      onClick={() => onSelect(flow)}
      onKeyDown={onKeyDown}
      d={`M${LEFT} ${from}C${LEFT + BEND} ${from} ${RIGHT - BEND} ${to} ${RIGHT} ${to}`}
      fill="none"
      stroke={`url(#flow-to-${SCORE_BANDS.indexOf(targetBand)})`}
      strokeWidth={width}
      strokeLinecap="round"
      className={classNames(
        'cursor-pointer outline-none transition-opacity focus-visible:stroke-primary focus-visible:opacity-100',
        isFaint ? 'opacity-18' : 'opacity-82',
      )}
    />
  );
}

/** Everybody who took one way. */
export function FlowStudents({ analysis, flow, onClose }: { analysis: Analysis; flow: BandFlow; onClose: () => void }) {
  // The heading takes its number from flow.count, while the buttons come from flow.students. The
  // key falls back to the student number where the id is empty, so one of the two has to tell the
  // students of a flow apart.
  return (
    <div className="border-line border-t px-5 py-3 max-md:px-4">
      <div className="flex items-center justify-between gap-3">
        <h4 className="font-semibold text-ink text-small">
          {flow.sourceBand} → {flow.targetBand} · {flow.count} 人
        </h4>
        <Button variant="ghost" size="sm" onClick={onClose}>
          收起名单
        </Button>
      </div>
      <ul className="mt-2 flex max-h-48 flex-wrap gap-2 overflow-y-auto">
        {flow.students.map((student) => (
          <li key={student.studentId || student.studentNo}>
            <button
              type="button"
              onClick={() => analysis.onOpenStudent(student)}
              className="h-small rounded-full border border-line-strong px-3 text-ink text-small transition-colors hover:border-field"
            >
              {student.fullName} <span className="text-ink-3 text-note">{student.className}</span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
