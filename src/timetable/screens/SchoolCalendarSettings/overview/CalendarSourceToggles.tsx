import { Checkbox } from '#core/kit/Checkbox.tsx';
import type { CalendarSourceResult } from '#shell/calendar/calendar-events.ts';
import {
  type CalendarSourceKind,
  calendarSourceKinds,
  calendarSourceStatusLabel,
  calendarSourceStyles,
} from '#shell/calendar/calendar-sources.ts';
import type { CalendarSourceChoice } from './use-calendar-sources.ts';

const statusColors: Record<string, string> = { forbidden: 'text-warn', error: 'text-bad' };

export function CalendarSourceToggles({
  choice,
  results,
}: {
  choice: CalendarSourceChoice;
  results: readonly CalendarSourceResult[];
}) {
  const { sources, loading, saving, notice, toggleSource } = choice;
  const count = `${sources.length}/${calendarSourceKinds.length}`;
  return (
    <section>
      <header className="flex items-baseline justify-between gap-3">
        <h3 className="font-semibold text-ink text-small">显示在我的工作台</h3>
        <span className="text-ink-3 text-note">{saving ? '同步中…' : loading ? '读取中…' : count}</span>
      </header>
      <p className="text-ink-3 text-note">这里只控制显示，不改变数据权限。</p>
      <ul className="mt-1.5">
        {calendarSourceKinds.map((kind) => (
          <SourceRow
            key={kind}
            kind={kind}
            isOn={sources.includes(kind)}
            result={results.find(({ source }) => source === kind)}
            onToggle={(isOn) => toggleSource(kind, isOn)}
          />
        ))}
      </ul>
      <p role="status" className="mt-1 min-h-4.5 text-note">
        {notice}
      </p>
    </section>
  );
}

function SourceRow({
  kind,
  isOn,
  result,
  onToggle,
}: {
  kind: CalendarSourceKind;
  isOn: boolean;
  result: CalendarSourceResult | undefined;
  onToggle: (isOn: boolean) => void;
}) {
  const { label, description, color } = calendarSourceStyles[kind];
  const status =
    kind === 'PERSONAL_TASKS' ? '工作台' : calendarSourceStatusLabel(result?.status, result?.events.length);
  return (
    <li>
      <Checkbox
        className="w-full py-1.5"
        checked={isOn}
        onChange={(event) => onToggle(event.target.checked)}
        aria-label={`在工作台${isOn ? '隐藏' : '显示'}${label}`}
      >
        <span className="size-2 shrink-0 rounded-full" style={{ backgroundColor: color }} />
        <span className="min-w-0 flex-1">
          <span className="block text-ink text-small">{label}</span>
          <span className="block truncate text-ink-3 text-note">{description}</span>
        </span>
        <span className={`whitespace-nowrap text-note ${statusColors[result?.status ?? ''] ?? 'text-ink-3'}`}>
          {status}
        </span>
      </Checkbox>
    </li>
  );
}
