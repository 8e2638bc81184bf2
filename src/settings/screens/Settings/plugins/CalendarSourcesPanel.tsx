/*
 * Lets the user switch the kinds of events shown in the calendar, one switch for each card. The
 * stored preference is a list of kinds: a switch is on when its kind is in that list, and each
 * change is saved at once without a submit button.
 */
import {
  BookOpenCheck,
  CalendarHeart,
  ClipboardList,
  GraduationCap,
  ListTodo,
  type LucideIcon,
  School,
} from 'lucide-react';
import { Switch } from '#core/kit/Checkbox.tsx';
import { type CalendarSourceKind, calendarSourceStyles } from '#shell/calendar/calendar-sources.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { SettingsSection } from '../SettingsSection.tsx';

/** Those that a teacher chooses here; others keep the state that they have. */
const cards: { kind: CalendarSourceKind; description: string; Icon: LucideIcon }[] = [
  { kind: 'PERSONAL_TASKS', description: '个人跨设备待办事项', Icon: ListTodo },
  { kind: 'HOLIDAY_SUBSCRIPTION', description: '节假日与调休日历', Icon: CalendarHeart },
  { kind: 'SCHOOL_DAYS', description: '学校校历与工作日安排', Icon: School },
  { kind: 'TIMETABLE', description: '班级课程事件', Icon: GraduationCap },
  { kind: 'HOMEWORK', description: '作业与任务截止日', Icon: ClipboardList },
  { kind: 'EXAMS', description: '考试与测验安排', Icon: BookOpenCheck },
];

/** Whose events the calendar and the dashboard show. */
export function CalendarSourcesPanel({ ownerId }: { ownerId: string | null }) {
  // Changes are given as a function of the present list, not built from the rendered one. The kind
  // is first removed and then added if switched on, so it cannot appear twice: from TIMETABLE and
  // EXAMS, switching TIMETABLE off leaves EXAMS, and switching it on again gives EXAMS, TIMETABLE.
  // Kinds without a card pass through untouched.
  const { value: chosen, change } = usePreference(ownerId, 'personal.dashboard.calendarSources');
  return (
    <SettingsSection title="日历事件数据源" description="选择在日历与工作台展示的事件类型。勾选立即保存。">
      <div className="mt-3 grid overflow-hidden rounded-sheet border border-line sm:grid-cols-2">
        {cards.map(({ kind, description, Icon }) => {
          // Label and colour come from the calendar's own styles. A checkbox reacts to the space
          // bar but not to Enter by itself, hence the key handler, whose click also fires the
          // change that saves.
          const { label, color } = calendarSourceStyles[kind];
          return (
            <Switch
              key={kind}
              checked={chosen.includes(kind)}
              aria-label={label}
              onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.click()}
              onChange={({ target }) =>
                void change((kinds) => [...kinds.filter((one) => one !== kind), ...(target.checked ? [kind] : [])])
              }
              className="-mt-px -ml-px flex-row-reverse justify-end border-line-strong border-t border-l border-dashed px-4 py-3 hover:bg-sunken"
            >
              <span className="min-w-0 flex-1">
                <span className="block text-ink">{label}</span>
                <span className="block text-note">{description}</span>
              </span>
              <Icon aria-hidden="true" className="mr-1 size-5" style={{ color }} />
            </Switch>
          );
        })}
      </div>
    </SettingsSection>
  );
}
