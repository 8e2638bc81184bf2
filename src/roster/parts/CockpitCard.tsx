/*
 * Frames a panel as a labelled article around a sheet, with icon, title and description in its
 * head. The button appears only with `onAction`; its spoken name joins action and title, as in
 * 查看详情：title, so that the buttons of several cards can be told apart by ear.
 */
import { ArrowRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';

/** The frame of each panel about a class or a student. With `onAction` its head leads to where there is more. */
export function CockpitCard({
  title,
  description,
  icon,
  actionLabel = '查看详情',
  onAction,
  ariaLabel = title,
  className,
  children,
}: {
  title: string;
  description?: string;
  icon?: ReactNode;
  actionLabel?: string;
  onAction?: () => void;
  /**
   * Names the article for screen readers; the title serves when it is left out.
   */
  ariaLabel?: string;
  className?: string;
  children: ReactNode;
}) {
  const heading = (
    <span className="flex items-center gap-2">
      {icon}
      {title}
    </span>
  );
  return (
    <article aria-label={ariaLabel} className={className}>
      <Sheet>
        <SheetHead title={heading} count={description}>
          {onAction && (
            <Button variant="ghost" size="sm" aria-label={`${actionLabel}：${title}`} onClick={onAction}>
              {actionLabel}
              <ArrowRight />
            </Button>
          )}
        </SheetHead>
        {children}
      </Sheet>
    </article>
  );
}
