import { ChevronRight } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { type DisplaySchedules, type ScheduleDialog, stateLabel } from './schedules/display-schedules.ts';

const rows: { dialog: ScheduleDialog; title: string; detail: string }[] = [
  { dialog: 'photo', title: '班级千里眼', detail: '自动拍照与课间检测' },
  { dialog: 'quiet', title: '安静检测', detail: '晚自习时段与生效星期' },
  { dialog: 'lock', title: '自动锁屏', detail: '按课表锁屏与解锁' },
];

/** What the displays of a class do by themselves: each row opens its dialog. */
export function DisplaySettings({
  className,
  isOn,
  onOpen,
}: {
  className: string | null;
  isOn: DisplaySchedules['isOn'];
  onOpen(dialog: ScheduleDialog): void;
}) {
  return (
    <Sheet aria-label="大屏功能设置">
      <SheetHead title="大屏功能设置" description={`${className ?? '请先选择班级'} · 点击功能进行设置`} />
      {rows.map(({ dialog, title, detail }) => (
        <button
          key={dialog}
          type="button"
          disabled={className === null}
          onClick={() => onOpen(dialog)}
          className="flex min-h-15 w-full items-center gap-3 border-line border-t px-5 py-2.5 text-left transition-colors hover:bg-sunken disabled:text-ink-3 max-md:px-4"
        >
          <span className="min-w-0 flex-1">
            <span className={classNames('block font-semibold', className !== null && 'text-ink')}>{title}</span>
            <span className="block text-note">{detail}</span>
          </span>
          <span className={classNames('text-small', isOn[dialog] && 'text-good')}>{stateLabel(isOn[dialog])}</span>
          <ChevronRight className="text-ink-3" />
        </button>
      ))}
    </Sheet>
  );
}
