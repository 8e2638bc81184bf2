import { EyeOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet } from '#core/kit/Sheet.tsx';

/** One sheet of the analysis. What it holds goes with it when it is hidden. */
export function AnalysisSection({
  title,
  hint,
  name = title,
  onHide,
  aside,
  className,
  children,
}: {
  title: string;
  hint?: ReactNode;
  /** What the button hides, where the title says something else. */
  name?: string;
  onHide: () => void;
  /** At the right of the heading. */
  aside?: ReactNode;
  className?: string;
  children: ReactNode;
}) {
  return (
    <Sheet aria-label={title} className={classNames('group flex flex-col', className)}>
      <header className="flex min-h-14 flex-wrap items-center gap-x-4 gap-y-2 px-5 py-2.5 max-md:px-4">
        <div className="min-w-0">
          <div className="flex items-center gap-1.5">
            <h3 className="font-semibold text-ink text-lead">{title}</h3>
            <IconButton
              label={`隐藏 ${name}`}
              size="icon-sm"
              onClick={onHide}
              className="-my-1 transition-opacity group-hover:opacity-100 pointer-fine:opacity-0 focus-visible:opacity-100"
            >
              <EyeOff />
            </IconButton>
          </div>
          {hint ? <p className="text-ink-3 text-note">{hint}</p> : null}
        </div>
        {aside ? <div className="ml-auto">{aside}</div> : null}
      </header>
      {children}
    </Sheet>
  );
}

/** Where there is nothing to draw. */
export const NothingToShow = ({ children }: { children: ReactNode }) => (
  <p className="border-line border-t px-5 py-6 text-center text-small max-md:px-4">{children}</p>
);
