/*
 * Provides the shared building blocks of the preview's views: sections, tiles, rows, task
 * headings, notes and avatars. They hold no state and send no actions themselves; a view passes in
 * its content and callbacks. Colours are chosen by tone name from small lookup tables, whose keys
 * also serve as the prop types, so a tone without classes does not compile.
 */
import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { classNames } from '#core/kit/class-names.ts';
import type { ReferenceStudent } from '../../model/ledger-reference-data.ts';

/** What all views are put together from. */
export function ReferenceSection({
  title,
  description,
  action,
  children,
}: {
  title: string;
  description?: string;
  /**
   * Sits at the right end of the heading, for instance a button that works on the whole section.
   */
  action?: ReactNode;
  children: ReactNode;
}) {
  // The description is left out entirely when it is missing or empty, so no blank line remains
  // under the title.
  return (
    <section>
      <header className="mb-2 flex items-end justify-between gap-3">
        <div className="min-w-0">
          <h2 className="font-semibold text-ink text-lead">{title}</h2>
          {description && <p className="text-ink-3 text-note">{description}</p>}
        </div>
        {action}
      </header>
      {children}
    </section>
  );
}

/**
 * Class names are written out in full because Tailwind finds them by scanning the source text;
 * names assembled from parts at run time would get no styles.
 */
const valueTones = { default: 'text-ink', success: 'text-good', warning: 'text-warn', danger: 'text-bad' };

/**
 * One figure with its label. The tone colours the value alone; label and hint keep their own look.
 */
export function ReferenceStatTile({
  label,
  value,
  hint,
  tone = 'default',
}: {
  label: string;
  /**
   * Cut off with an ellipsis when wider than the tile, so it suits short values. A 0 is drawn like
   * any other number.
   */
  value: ReactNode;
  hint?: string;
  tone?: keyof typeof valueTones;
}) {
  return (
    <div className="min-w-0 rounded-sheet border border-line bg-sheet p-3">
      <p className="text-note">{label}</p>
      <p className={classNames('truncate font-semibold text-page', valueTones[tone])}>{value}</p>
      {hint && <p className="text-ink-3 text-note">{hint}</p>}
    </div>
  );
}

/**
 * Three equal columns; a fourth tile would wrap onto a second row.
 */
export const StatTiles = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-3 gap-2">{children}</div>
);

/**
 * A soft background paired with its matching text colour. ToneIcon and ReferenceNote both draw
 * from it, so a change here shows in icons and notes alike.
 */
const iconTones = {
  green: 'bg-good-soft text-good',
  blue: 'bg-info-soft text-info',
  amber: 'bg-warn-soft text-warn',
  violet: 'bg-chart-5/15 text-chart-5',
};
/**
 * Derived from the table, so adding a tone there is enough to make it available to callers.
 */
export type ReferenceTone = keyof typeof iconTones;

export const ToneIcon = ({ tone, children }: { tone: ReferenceTone; children: ReactNode }) => (
  <span className={classNames('grid size-9 shrink-0 place-items-center rounded-control', iconTones[tone])}>
    {children}
  </span>
);

/**
 * The look shared by whatever can be pressed, tiles and rows alike. The focus outline is drawn
 * inwards, as ReferenceList clips what reaches past its edge.
 */
const press = 'text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2';

/**
 * The whole tile is one button. It uses spans instead of paragraphs inside, since a button may
 * hold only phrasing content.
 */
export function ReferenceActionTile({
  icon,
  label,
  meta,
  tone,
  onClick,
}: {
  icon: ReactNode;
  label: string;
  /**
   * Kept to one line and cut off when too long, unlike the label, which may wrap.
   */
  meta: string;
  tone: ReferenceTone;
  onClick: () => void;
}) {
  return (
    <button
      type="button"
      onClick={onClick}
      className={classNames('flex min-w-0 items-center gap-3 rounded-sheet border border-line bg-sheet p-3', press)}
    >
      <ToneIcon tone={tone}>{icon}</ToneIcon>
      <span className="min-w-0">
        <span className="block font-semibold text-ink">{label}</span>
        <span className="block truncate text-ink-3 text-note">{meta}</span>
      </span>
    </button>
  );
}

/** With an action and nothing at its end it shows that it leads somewhere. */
export function ReferenceListRow({
  leading,
  title,
  meta,
  trailing,
  onClick,
}: {
  leading: ReactNode;
  title: ReactNode;
  meta?: ReactNode;
  /**
   * Replaces the arrow at the row's end. Only null or undefined counts as absent, since the check
   * is "??".
   */
  trailing?: ReactNode;
  /**
   * Its presence turns the row into a button, so such a row must not carry another button in
   * leading or trailing.
   */
  onClick?: () => void;
}) {
  const look = 'flex min-h-14 w-full items-center gap-3 px-3 py-2';
  // Built once and placed in either wrapper below, so a row looks the same whether or not it can
  // be pressed.
  const content = (
    <>
      {leading}
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold text-ink">{title}</span>
        {meta && <span className="block truncate text-ink-3 text-note">{meta}</span>}
      </span>
      {trailing ?? (onClick && <ChevronRight className="text-ink-3" />)}
    </>
  );
  // A plain div lets the row hold controls of its own, as the attendance, grades and evaluation
  // rows do. HTML does not allow a button within a button.
  if (!onClick) return <div className={look}>{content}</div>;
  return (
    <button type="button" onClick={onClick} className={classNames(look, press)}>
      {content}
    </button>
  );
}

/** Rows on one white sheet, divided by lines. */
export const ReferenceList = ({ children }: { children: ReactNode }) => (
  <div className="divide-y divide-line overflow-hidden rounded-sheet border border-line bg-sheet">{children}</div>
);

/** What a task is about, with its state at the right. */
export function TaskHead({ kicker, title, note, badge }: Record<'kicker' | 'title' | 'note' | 'badge', ReactNode>) {
  // The kicker may be null, and its line is then skipped; title and note are drawn in any case.
  return (
    <header className="flex items-start justify-between gap-3 rounded-sheet border border-line bg-sheet p-3">
      <div className="min-w-0">
        {kicker && <p className="text-ink-3 text-note">{kicker}</p>}
        <h2 className="font-semibold text-ink">{title}</h2>
        <p className="text-note">{note}</p>
      </div>
      {badge}
    </header>
  );
}

/** A word aside: how the real thing would behave. */
export const ReferenceNote = ({ tone, children }: { tone: 'blue' | 'amber'; children: string }) => (
  <p className={classNames('rounded-control px-3 py-2 text-note', iconTones[tone])}>{children}</p>
);

const avatarSizes = { small: 'size-8', medium: 'size-10', large: 'size-20' };

/**
 * A round avatar seeded by the student's name, so two students with the same name pass the same
 * seed.
 */
export function ReferenceStudentAvatar({
  student: { name, avatarTone },
  size = 'medium',
}: {
  student: ReferenceStudent;
  size?: keyof typeof avatarSizes;
}) {
  // The tone is a value from the student data and not a class name, hence the inline style. The
  // fallback is the last two characters of the name, so a three-character name loses its first.
  // The empty alt keeps screen readers from reading the name twice, as callers print it beside the
  // picture.
  return (
    <span
      style={{ background: avatarTone }}
      className={classNames('block shrink-0 overflow-hidden rounded-full', avatarSizes[size])}
    >
      <AvatarImage seed={name} fallback={name.slice(-2)} alt="" className="size-full" />
    </span>
  );
}
