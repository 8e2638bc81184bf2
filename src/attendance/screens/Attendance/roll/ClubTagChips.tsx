import { classNames } from '#core/kit/class-names.ts';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { readClubTags } from '../../../model/attendance-row.ts';

const SHOWN = 2;

/** Which clubs a student belongs to: in the evening they explain an empty seat. */
export function ClubTagChips({ tags, compact = false }: { tags: readonly string[]; compact?: boolean }) {
  const kept = readClubTags(tags);
  if (kept.length === 0) return null;
  const all = kept.join('、');
  const look = compact ? 'h-4! max-w-full px-1! text-badge!' : undefined;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <span
      role="group"
      aria-label={`社团：${all}`}
      title={all}
      className={classNames('inline-flex max-w-full flex-wrap gap-1', compact && 'justify-center')}
    >
      {kept.slice(0, SHOWN).map((tag) => (
        <Tag key={tag} club className={look}>
          <span className="truncate">{tag}</span>
        </Tag>
      ))}
      {kept.length > SHOWN && (
        <Tag club className={look}>
          +{kept.length - SHOWN}
        </Tag>
      )}
    </span>
  );
}
