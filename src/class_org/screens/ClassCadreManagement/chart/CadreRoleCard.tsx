import type { ComponentProps } from 'react';
import type { CadreChartRole } from '../../../model/cadre/chart-layout.ts';

// Colours stand in the drawing itself, by the names of the theme: an exported file has no style sheet. What only the
// screen shows, as what is chosen, comes from classes and stays behind.

const NAME_LINE = 16;
const BADGE_GAP = 4;
const BADGE_LINE = 15;

/** Names fill their badges: the whole chart is often drawn at two thirds of its size. */
const nameSize = (badgeWidth: number) => Math.min(15, (13 * (badgeWidth - 10)) / (badgeWidth - 18));

/** One position with whoever holds it. */
export function CadreRoleCard({
  card,
  dropSide = null,
  ...rest
}: ComponentProps<'g'> & { card: CadreChartRole; dropSide?: 'before' | 'after' | null }) {
  const { x, y, width, height, lines, assignedCount } = card;
  const isVacant = assignedCount === 0;
  let top = y + 64;
  const badges = card.studentBadges.map((badge) => {
    const placed = { ...badge, top };
    top += badge.height + BADGE_GAP;
    return placed;
  });
  return (
    <g {...rest}>
      <rect
        x={x}
        y={y}
        width={width}
        height={height}
        rx={14}
        fill={isVacant ? 'var(--color-warn-soft)' : 'var(--color-sheet)'}
        stroke={dropSide ? 'var(--color-primary)' : isVacant ? 'var(--color-warn)' : 'var(--color-line)'}
        strokeOpacity={isVacant && !dropSide ? 0.35 : 1}
        strokeWidth={dropSide ? 3 : 1}
        strokeDasharray={dropSide ? '6 4' : undefined}
        className="in-aria-pressed:fill-primary-soft in-aria-pressed:stroke-2 in-aria-pressed:stroke-primary in-aria-pressed:[stroke-opacity:1]"
      />
      <rect
        x={x + 8}
        y={y + 10}
        width={4}
        height={height - 20}
        rx={2}
        fill={isVacant ? 'var(--color-warn)' : 'var(--color-primary)'}
        fillOpacity={isVacant ? 1 : 0.35}
        className="in-aria-pressed:[fill-opacity:1]"
      />
      <text x={x + 20} y={y + 19} fontSize={11} fill="var(--color-ink-3)">
        岗位
      </text>
      <text
        x={x + width - 12}
        y={y + 19}
        fontSize={11}
        textAnchor="end"
        fill={isVacant ? 'var(--color-warn)' : 'var(--color-ink-3)'}
      >
        {isVacant ? '待任命' : `已任命 ${assignedCount} 人`}
      </text>
      {lines.map((line, index) => (
        <text
          // biome-ignore lint/suspicious/noArrayIndexKey: lines of one text
          key={index}
          x={x + 20}
          y={y + 41 + index * NAME_LINE}
          fontSize={lines.length > 1 ? 13.5 : Math.min(17, 146 / [...line].length)}
          fontWeight={600}
          fill="var(--color-ink)"
        >
          {line}
        </text>
      ))}
      {isVacant ? (
        <text x={x + 20} y={y + 79} fontSize={12} fill="var(--color-warn)">
          暂无任命学生
        </text>
      ) : null}
      {badges.map((badge, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two students may have one name
        <g key={index} data-cadre-student-name-badge={badge.name}>
          <rect
            x={x + 18}
            y={badge.top}
            width={badge.width}
            height={badge.height}
            rx={9}
            fill="var(--color-sunken)"
            className="in-aria-pressed:fill-sheet"
          />
          {badge.lines.map((line, lineIndex) => (
            <text
              // biome-ignore lint/suspicious/noArrayIndexKey: lines of one text
              key={lineIndex}
              x={x + 18 + badge.width / 2}
              y={badge.top + 15 + lineIndex * BADGE_LINE}
              textAnchor="middle"
              fontSize={nameSize(badge.width)}
              fontWeight={600}
              fill="var(--color-ink)"
            >
              {line}
            </text>
          ))}
        </g>
      ))}
      {dropSide ? (
        <rect
          data-cadre-drop-indicator={dropSide}
          x={(dropSide === 'before' ? x - 2 : x + width + 2) - 2}
          y={y + 8}
          width={4}
          height={height - 16}
          rx={2}
          fill="var(--color-primary)"
        />
      ) : null}
    </g>
  );
}
