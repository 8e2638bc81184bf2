import { Maximize, Minimize } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { useAwake } from '#core/page/use-awake.ts';
import { useFullScreen } from '#core/page/use-full-screen.ts';

/** The whole page, so that dialogs and toasts stand above the stage. */
const wholePage = { current: document.documentElement };

/**
 * A blackboard to be read from the last row of a classroom. On the page it is as high as `height` says; over the whole
 * screen its tools are there only while the pointer moves, and `data-before-class` tells dialogs above it that the
 * whole class reads them.
 */
export function RoomStage({
  title,
  note,
  description,
  aside,
  tools,
  height,
  children,
}: {
  title: string;
  note?: ReactNode;
  /** For the teacher, not for the room. */
  description?: string;
  /** At the right of the first line. */
  aside?: ReactNode;
  tools: ReactNode;
  height: string;
  /** Stands in a size container: `cqw` and `cqh` measure the room that it has. */
  children: ReactNode;
}) {
  const { isOn: isFull, toggle } = useFullScreen(wholePage);
  const { isAwake, events } = useAwake();
  const isQuiet = isFull && !isAwake;
  return (
    <section
      {...(isFull && events)}
      aria-label={title}
      data-before-class={isFull || undefined}
      className={classNames(
        'dark flex flex-col bg-canvas text-ink-2',
        isFull ? 'fixed inset-0 z-50' : classNames('rounded-sheet max-md:rounded-none', height),
        isQuiet && 'cursor-none',
      )}
    >
      <header
        className={classNames(
          'flex flex-wrap items-center gap-x-4 gap-y-1 px-5 py-3 max-md:px-4',
          isFull && 'md:[zoom:1.5] xl:[zoom:2]',
        )}
      >
        <h2 className="font-semibold text-ink text-lead">{title}</h2>
        {note ? <p className="text-lead">{note}</p> : null}
        <div className="ml-auto flex items-center gap-2 text-lead">
          {aside}
          <IconButton
            label={isFull ? '退出全屏' : '全屏'}
            aria-pressed={isFull}
            onClick={() => void toggle()}
            className={isQuiet ? 'not-focus-visible:opacity-0' : undefined}
          >
            {isFull ? <Minimize /> : <Maximize />}
          </IconButton>
        </div>
        {description && !isFull ? <p className="-mt-1.5 w-full text-small">{description}</p> : null}
      </header>
      <div className="@container-[size] min-h-0 flex-1">{children}</div>
      <footer
        className={classNames(
          'px-5 pb-5 transition-opacity max-md:px-4',
          isFull && 'md:[zoom:1.5] xl:[zoom:2]',
          isQuiet && 'not-has-[:focus-visible]:opacity-0',
        )}
      >
        {tools}
      </footer>
    </section>
  );
}
