/*
 * Frames a console page around what useAdminPage returns. A failed read replaces the whole frame
 * with a panel that offers a retry; otherwise the message of the last write stands above the
 * header and the page's own content.
 */
import { Plus, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { PageMessage } from './PageMessage.tsx';
import type { useAdminPage } from './use-admin-page.ts';

interface AdminPageProps {
  /**
   * Takes only the fields that don't depend on the data, so a page fits whatever it reads.
   */
  page: Pick<ReturnType<typeof useAdminPage>, 'failure' | 'isLoading' | 'busy' | 'message' | 'readAgain'>;
  kicker: string;
  title: string;
  description: string;
  /** Titles of the page when it could not be read. */
  forbidden: string;
  failed: string;
  add?: { label: string; onClick: () => void };
  children: ReactNode;
}

/** The frame of a console page: its header, what came of the last write, or in place of all why it can't be read. */
export function AdminPage({ page, kicker, title, description, forbidden, failed, add, children }: AdminPageProps) {
  const { failure, isLoading, busy, message } = page;
  // The wrapper keeps the click event from reaching readAgain as an argument.
  const readAgain = () => void page.readAgain();
  // The hook reports no failure while a read runs, so a retry brings the frame back at once and
  // the children must cope with missing data. A failure unmounts them, and their local state is
  // lost.
  if (failure) {
    return (
      <StatusPanel
        compact
        tone={failure.isForbidden ? 'permission' : 'error'}
        title={failure.isForbidden ? forbidden : failed}
        description={failure.text}
        action={
          <Button variant="secondary" size="sm" onClick={readAgain}>
            重试
          </Button>
        }
      />
    );
  }
  // A running write blocks refreshing but not adding; loading blocks both.
  const actions = (
    <>
      <Button variant="secondary" disabled={isLoading || busy !== ''} onClick={readAgain}>
        <RefreshCw className={classNames(isLoading && 'animate-spin')} />
        刷新
      </Button>
      {add && (
        <Button disabled={isLoading} onClick={add.onClick}>
          <Plus />
          {add.label}
        </Button>
      )}
    </>
  );
  return (
    <div className="flex flex-col gap-4 max-md:gap-2">
      <PageMessage besidePath>{message}</PageMessage>
      <PageShell header={<PageHeader kicker={kicker} title={title} description={description} actions={actions} />}>
        {children}
      </PageShell>
    </div>
  );
}
