import { ChevronLeft, ChevronRight } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import type { TimetableView } from './use-shown-days.ts';

const names = {
  day: { back: '前一天', forward: '后一天', now: '回到今天' },
  week: { back: '上一周', forward: '下一周', now: '回到本周' },
};

interface DaysNavigationProps {
  view: TimetableView;
  /** The week or day shown. */
  shown: string;
  hint: string;
  onTurn: (direction: 1 | -1) => void;
  onReturn: () => void;
}

/** Leads through the weeks or days of a timetable; what is shown leads back to today. */
export function DaysNavigation({ view, shown, hint, onTurn, onReturn }: DaysNavigationProps) {
  const { back, forward, now } = names[view];
  return (
    <div className="timetable-print-meta flex min-h-12 items-center gap-1 px-3 py-1 max-md:px-2">
      <IconButton label={back} onClick={() => onTurn(-1)}>
        <ChevronLeft />
      </IconButton>
      <Button
        variant="ghost"
        data-tooltip={now}
        aria-label={`${shown}，${now}`}
        onClick={onReturn}
        className="px-2 font-semibold max-md:flex-1"
      >
        {shown}
      </Button>
      <IconButton label={forward} onClick={() => onTurn(1)}>
        <ChevronRight />
      </IconButton>
      <p className="timetable-screen-only ml-auto pr-2 text-note max-md:hidden">{hint}</p>
    </div>
  );
}
