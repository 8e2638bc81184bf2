/*
 * Renders class positions and club tags as chips for tight places: the first two by name, the rest
 * as a "+n" chip. Both return a dash for an empty list. The texts serve as React keys, so a list
 * must not contain duplicates.
 */
import { Tag } from '#core/kit/StatusBadge.tsx';

const SHOWN = 2;

/** A student's offices in the class. What is left out stands in the last chip's tooltip count. */
export function ClassPositionChips({
  positions,
  showAll = false,
}: {
  positions: readonly string[];
  showAll?: boolean;
}) {
  if (positions.length === 0) return '—';
  const shown = showAll ? positions : positions.slice(0, SHOWN);
  // Five positions give two chips and "+3"; with showAll this is 0 and the count chip disappears.
  const hidden = positions.length - shown.length;
  return (
    <span className="inline-flex flex-wrap gap-1">
      {shown.map((position) => (
        <Tag
          key={position}
          title={position}
          className={showAll ? 'h-auto! min-h-5 shrink! whitespace-normal! [overflow-wrap:anywhere]' : undefined}
        >
          {position}
        </Tag>
      ))}
      {hidden > 0 && <Tag title={`另有 ${hidden} 项班级职务`}>+{hidden}</Tag>}
    </span>
  );
}

export function ClubTagChips({ tags }: { tags: readonly string[] }) {
  if (tags.length === 0) return '—';
  // Negative for a single tag (1 - 2 = -1), hence the test for more than 0 below.
  const hidden = tags.length - SHOWN;
  return (
    <span className="inline-flex flex-wrap gap-1">
      {tags.slice(0, SHOWN).map((tag) => (
        <Tag key={tag} club title={tag} className="max-w-full">
          <span className="truncate">{tag}</span>
        </Tag>
      ))}
      {hidden > 0 && (
        <Tag club title={`另有 ${hidden} 个社团标签`}>
          +{hidden}
        </Tag>
      )}
    </span>
  );
}
