import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { ProfileAction, SourceSection, StudentProfile360 } from '../../../contract.ts';
import { type CardPanel, describeSectionState, isAllowed } from '../../../model/profile-cards.ts';
import { useStudentPage } from '../student-page.ts';

interface SourceSectionProps<Data> {
  title: string;
  /** The sheet is called the same. */
  isNamedAbove?: true;
  description: string;
  action: ProfileAction;
  sectionOf: (profile: StudentProfile360) => SourceSection<Data>;
  /** Where the source itself is; `#…` leads down this page. */
  link?: { label: string; to: (profile: StudentProfile360) => string };
  /** Said when the source answers with nothing. */
  emptyTitle: string;
  children: (data: Data) => ReactNode;
}

/** What one source knows, in a part of the tab's sheet. */
export function SourceSectionCard<Data>({
  title,
  isNamedAbove,
  description,
  action,
  sectionOf,
  link,
  emptyTitle,
  children,
}: SourceSectionProps<Data>) {
  const { profile: load } = useStudentPage();
  let state = 'LOADING';
  let body: ReactNode = <TextSkeleton lines={2} />;
  if (load.kind === 'failed') {
    state = 'UNAVAILABLE';
    body = <Panel tone={load.tone} title="暂时无法读取" description={load.message} />;
  }
  if (load.kind === 'ready') {
    const section = sectionOf(load.profile);
    const panel = describeSectionState(section.state, isAllowed(load.profile, action));
    state = section.state;
    const content = section.data && children(section.data);
    body = panel ? <Panel {...panel} /> : (content ?? <StatusPanel compact title={emptyTitle} />);
  }
  return (
    <article
      aria-label={title}
      data-mobile-source-state={state}
      className="min-w-0 border-line border-t px-5 py-4 max-md:px-4"
    >
      <header className="mb-3 flex items-start justify-between gap-3">
        <div>
          <h3 className={isNamedAbove ? 'sr-only' : 'font-semibold text-ink'}>{title}</h3>
          <p className="text-ink-3 text-note max-md:hidden">{description}</p>
        </div>
        {load.kind === 'ready' && link && <SourceLink label={link.label} to={link.to(load.profile)} />}
      </header>
      {body}
    </article>
  );
}

const Panel = (panel: CardPanel) => <StatusPanel compact mobileInline {...panel} />;

function SourceLink({ label, to }: { label: string; to: string }) {
  const look = 'shrink-0 text-primary text-small';
  if (!to.startsWith('#')) {
    return (
      <Link to={to} className={look}>
        {label}
      </Link>
    );
  }
  return (
    <a
      href={to}
      className={look}
      onClick={(event) => {
        event.preventDefault(); // the address stays that of the student
        document.querySelector(to)?.scrollIntoView({ block: 'center' });
      }}
    >
      {label}
    </a>
  );
}
