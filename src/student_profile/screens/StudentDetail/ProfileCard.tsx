/*
 * Draws a titled card with at most one action in its header, and decides by the kind of its
 * content what fills the body. Callers put `CardContent` inside `ProfileCard`, so title,
 * description and action stay in place while the body is a skeleton or a panel that says why there
 * is no data.
 */
import { ArrowRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { ProfileCardContent } from '../../model/profile-cards.ts';

/**
 * With `to` the action becomes a link and `onClick` is ignored; without it, a button that calls
 * `onClick`.
 */
export interface CardAction {
  label: string;
  to?: string;
  onClick?: () => void;
}

/** One subject in a cell of a sheet: what it is called, where there is more, and what is known. */
export function ProfileCard({
  title,
  description,
  action,
  className,
  children,
}: {
  title: string;
  description: string;
  action?: CardAction;
  className?: string;
  children: ReactNode;
}) {
  return (
    <article aria-label={title} className={classNames('min-w-0 px-5 py-4 max-md:px-4', className)}>
      <header className="mb-3 flex items-start justify-between gap-2">
        <div className="min-w-0">
          <h3 className="font-semibold text-ink text-lead">{title}</h3>
          <p className="text-ink-3 text-note">{description}</p>
        </div>
        {action && <CardActionControl {...action} about={title} />}
      </header>
      {children}
    </article>
  );
}

function CardActionControl({ label, to, onClick, about }: CardAction & { about: string }) {
  // Several cards may carry the same label, so the title is added for screen readers: 查看 on the
  // card 成长趋势 is read as 查看：成长趋势.
  const name = `${label}：${about}`;
  const content = (
    <>
      {label}
      <ArrowRight />
    </>
  );
  if (to) {
    return (
      <Link to={to} aria-label={name} className={classNames(buttonLook('ghost', 'sm'), '-mr-2.5')}>
        {content}
      </Link>
    );
  }
  return (
    <Button variant="ghost" size="sm" aria-label={name} onClick={onClick} className="-mr-2.5">
      {content}
    </Button>
  );
}

/** The data of a card, or in its place why there is none. */
export function CardContent<Data>({
  content,
  lines = 3,
  children,
}: {
  content: ProfileCardContent<Data>;
  /** Of what stands there while it is read. */
  lines?: number;
  children: (data: Data) => ReactNode;
}) {
  // The two early returns leave only the kind that has `data`, so `children` is never called
  // without it.
  if (content.kind === 'loading') return <TextSkeleton lines={lines} />;
  if (content.kind === 'state') return <StatusPanel compact {...content.panel} />;
  return children(content.data);
}
