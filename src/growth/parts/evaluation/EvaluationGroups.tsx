import { Check, Plus } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { once } from '#core/kit/once.ts';
import { formatSignedDelta } from '#core/signed-delta.ts';
import type { EvaluationDimensionTag } from '#shell/preferences/model/preference-keys.ts';
import type { EvaluationRow } from '../../model/evaluation-rows.ts';
import { groupRulesByEvaluationTag } from '../../model/evaluation-tags.ts';
import { dimensionInk, dimensionLook } from './dimension-look.ts';
import { EvaluationIcon } from './EvaluationIcon.tsx';

/** The tags under their dimensions. While several are chosen each says whether it is one of them. */
export function EvaluationGroups({
  tags,
  rows,
  chosen,
  onPress,
}: {
  tags: readonly EvaluationDimensionTag[];
  rows: readonly EvaluationRow[];
  chosen: ReadonlySet<string> | null;
  onPress: (row: EvaluationRow) => void;
}) {
  if (rows.length === 0) return <p className="py-8 text-center text-ink-3">当前没有可用的点评项。</p>;
  return groupRulesByEvaluationTag(tags, rows).map(({ tag, rules: inGroup }) => (
    <section key={tag.id} className={classNames('mb-3', dimensionLook(tag.id))}>
      <h3 className={classNames('mb-1 font-semibold text-small', dimensionInk)}>
        {tag.id} · {tag.label}
      </h3>
      <ul className="grid grid-cols-3 gap-x-2 max-md:gap-y-2">
        {inGroup.map((row) => (
          <li key={row.code}>
            <EvaluationButton row={row} isChosen={chosen?.has(row.code)} onPress={onPress} />
          </li>
        ))}
      </ul>
    </section>
  ));
}

function EvaluationButton({
  row,
  isChosen,
  onPress,
}: {
  row: EvaluationRow;
  /** undefined: a press counts at once. */
  isChosen: boolean | undefined;
  onPress: (row: EvaluationRow) => void;
}) {
  const { growthValueDelta: value } = row;
  const Sign = isChosen ? Check : Plus;
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={once(() => onPress(row))}
      className={classNames(
        'group flex min-h-16 w-full items-center gap-2 rounded-full text-left transition-colors hover:text-primary',
        'max-md:flex-col max-md:gap-1 max-md:rounded-pop max-md:text-center',
        isChosen ? 'font-semibold text-primary' : 'text-ink',
      )}
    >
      <span className={classNames('relative shrink-0 transition-[scale] group-active:scale-94', dimensionInk)}>
        <EvaluationIcon icon={row.icon} />
        {isChosen !== undefined && (
          <span
            className={classNames(
              'absolute -top-0.5 -right-0.5 grid size-5 place-items-center rounded-full border',
              isChosen ? 'border-primary bg-primary text-on-primary' : 'border-field bg-sheet text-ink-2',
            )}
          >
            <Sign className="size-3" />
          </span>
        )}
        <span
          className={classNames(
            'absolute -right-1 -bottom-0.5 rounded-full border-2 border-sheet px-1 font-semibold text-badge/3.5',
            value > 0 ? 'bg-good-soft text-good' : 'bg-warn-soft text-warn',
          )}
        >
          {formatSignedDelta(value)}
        </span>
      </span>
      <span className="max-w-[4em] text-pretty text-body/5 max-md:max-w-none max-md:text-note">{row.name}</span>
    </button>
  );
}
