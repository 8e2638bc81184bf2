/*
 * Holds the building blocks of a hub page: the outcome of a write, a failed read, a placeholder
 * during loading, and a list beside its detail. None of them keeps data; texts, rows and handlers
 * come in as props, and presses go back through callbacks. ListAndDetail puts its entries straight
 * into a ul, which is why EntryRow renders an li.
 */
import type { ReactNode } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet } from '#core/kit/Sheet.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { SignInPanel } from '#core/request/SignInPanel.tsx';
import { useChosenInView } from '../../parts/use-chosen-in-view.ts';
import type { useNoticedWrites } from './use-noticed-writes.ts';

/** While the next write runs its place is kept: rows that move would bring another child under the pointer. */
export function NoticePanel({ writes: { notice, isBusy } }: { writes: ReturnType<typeof useNoticedWrites> }) {
  // Without a notice no place is kept. An existing one is merely made invisible during a write,
  // which preserves its height.
  if (!notice) return null;
  const { isError, text } = notice;
  return (
    <StatusPanel
      compact
      tone={isError ? 'error' : 'success'}
      title={isError ? '操作未完成' : '操作已完成'}
      description={text}
      className={classNames('mb-4 max-md:mx-4 max-md:mb-2', isBusy && 'invisible')}
    />
  );
}

export function FailurePanel({ error, fallback, onRetry }: { error: unknown; fallback: string; onRetry: () => void }) {
  // In the guest preview any error leads to the sign-in panel, so neither the fallback nor onRetry
  // is used there.
  if (isGuestPreview()) return <SignInPanel />;
  const { tone, title, description } = describeServiceError(error, fallback);
  return (
    <StatusPanel
      tone={tone}
      title={title}
      description={description}
      className="max-md:mx-4"
      action={
        <Button variant="secondary" size="sm" onClick={onRetry}>
          重试
        </Button>
      }
    />
  );
}

/**
 * The skeleton has no words, so the label is what a screen reader can announce.
 */
export function Loading({ label }: { label: string }) {
  return (
    <div role="status" aria-label={label} className="p-5 max-md:p-4">
      <TextSkeleton lines={3} />
    </div>
  );
}

/** Beside the list, or below it on a narrow screen, stands what one has chosen there. */
export function ListAndDetail({
  label,
  entries,
  chosenId,
  children,
}: {
  label: string;
  entries: ReactNode;
  /**
   * May be empty: ProjectsPage passes '' until a project is chosen, although it already shows the
   * first one.
   */
  chosenId: string;
  children: ReactNode;
}) {
  const detail = useChosenInView<HTMLDivElement>(chosenId, chosenId);
  return (
    <div className="grid items-start gap-4 max-md:gap-2 lg:grid-cols-[20rem_minmax(0,1fr)]">
      <Sheet aria-label={label}>
        <ul className="divide-y divide-line">{entries}</ul>
      </Sheet>
      <div ref={detail} className="min-w-0 scroll-mt-(--top-bar)">
        {children}
      </div>
    </div>
  );
}

/** One of such a list. */
export function EntryRow({
  title,
  badge,
  note,
  isShown,
  onShow,
}: {
  title: string;
  /**
   * Rendered inside the row's button, so it must not hold a button or link itself.
   */
  badge: ReactNode;
  note: string;
  isShown: boolean;
  onShow: () => void;
}) {
  // The attribute aria-current is left out, not set to false, on rows that are not shown.
  return (
    <li>
      <button
        type="button"
        aria-current={isShown || undefined}
        onClick={onShow}
        className={classNames(
          'flex min-h-14 w-full items-center gap-3 px-5 py-2.5 text-left transition-colors focus-visible:-outline-offset-2 max-md:px-4',
          isShown ? 'bg-primary-soft' : 'hover:bg-sunken',
        )}
      >
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-ink wrap-anywhere">{title}</span>
          <span className="block text-note">{note}</span>
        </span>
        {badge}
      </button>
    </li>
  );
}
