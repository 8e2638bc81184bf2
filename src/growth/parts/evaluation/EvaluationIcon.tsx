import { classNames } from '#core/kit/class-names.ts';
import { dimensionGround } from './dimension-look.ts';
import { evaluationIconCell } from './evaluation-icon-atlas.ts';

/**
 * An icon of the atlas, black on white there, in the ink and on the ground of its dimension: the lines take the colour of
 * the text, and the white lets the ground through. The dark theme does the same with the negative.
 */
export function EvaluationIcon({ icon }: { icon: string }) {
  const { size, left, top } = evaluationIconCell(icon);
  return (
    <span aria-hidden="true" className={classNames('relative isolate block size-14 rounded-full', dimensionGround)}>
      <span className="absolute inset-1.5 isolate mix-blend-multiply [clip-path:circle()] dark:mix-blend-screen">
        <img
          src="/workbench/evaluation-icons/atlas.jpg"
          alt=""
          draggable={false}
          className="pointer-events-none absolute max-w-none select-none dark:invert"
          style={{ width: `${size}%`, height: `${size}%`, left: `${left}%`, top: `${top}%` }}
        />
        <span className="absolute inset-0 bg-current mix-blend-screen dark:mix-blend-multiply" />
      </span>
    </span>
  );
}
