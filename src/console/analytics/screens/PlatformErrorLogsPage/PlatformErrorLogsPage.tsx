/*
 * Reads the filters from the address, fetches the matching log page and shows it below a filter
 * form. Changes go back into the address, and the next render reads them from there. Window and
 * state apply at once, while the two text fields are kept locally until the form is submitted. A
 * filter change also drops the offset; paging changes the offset alone.
 */
import type { FormEvent } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useKeptFocus } from '../../../parts/use-kept-focus.ts';
import { PanelStateView } from '../../../parts/widgets/PanelStateView.tsx';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import { fetchErrorLogs } from '../../client/errors-api.ts';
import { type ErrorLogFilters, LOG_RESOLUTIONS, LOG_WINDOWS } from '../../contract/errors.ts';
import { ChoiceFilter, WindowFilter } from '../../parts/filters.tsx';
import { type FilterChanges, useAddressFilters } from '../../parts/use-address-filters.ts';
import { useFilterText } from '../../parts/use-filter-text.ts';
import { ErrorLogResult } from './ErrorLogResult.tsx';
import { readLogFilters } from './log-filters.ts';

const RESOLUTIONS = Object.entries(LOG_RESOLUTIONS).map(([value, label]) => ({ value, label }));

/** Single errors from teachers' browsers, without anything that tells of a person. */
export default function PlatformErrorLogsPage() {
  const [parameters, change] = useAddressFilters();
  const filters = readLogFilters(parameters);
  // filters is a new object on each render, so its values are listed instead. readLogFilters
  // returns the same five keys in the same order, undefined ones included, which keeps the list's
  // length steady.
  const { state, reload } = usePanelState((signal) => fetchErrorLogs(filters, signal), Object.values(filters));
  const result = useKeptFocus();

  // For filter changes, offset: null comes after the spread and so wins: page 5 of the old result
  // may not exist in the new one. The first page's offset 0 is written as null too, and a missing
  // offset reads back as 0.
  return (
    <PageShell
      title="受控错误日志"
      description="只读查询前端错误事件的安全摘要。按北京时间窗口、路由、错误文案和处理状态筛选；不展示用户身份、堆栈、现场快照或原始请求载荷。"
    >
      <Sheet aria-label="错误日志筛选" className="px-5 py-4 max-md:px-4">
        <LogFilterForm filters={filters} onChange={(changes) => change({ ...changes, offset: null })} />
      </Sheet>
      <PanelStateView
        state={state}
        loadingTitle="正在读取受控错误日志"
        loadingDescription="正在按筛选条件读取安全摘要和分页信息。"
        onRetry={reload}
      >
        {(page) => (
          <ErrorLogResult
            ref={result}
            page={page}
            resolution={filters.resolution}
            onRefresh={reload}
            onPage={(offset) => change({ offset: offset || null })}
          />
        )}
      </PanelStateView>
    </PageShell>
  );
}

/**
 * Missing route and message become '' here, as the inputs need text; readLogFilters turns an empty
 * one back into undefined.
 */
function LogFilterForm({
  filters: { days, resolution, route: appliedRoute = '', message: appliedMessage = '' },
  onChange,
}: {
  filters: ErrorLogFilters;
  onChange: (changes: FilterChanges) => void;
}) {
  const [route, setRoute] = useFilterText(appliedRoute);
  const [message, setMessage] = useFilterText(appliedMessage);
  function search(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The boxes get the trimmed text as well, so they show what is searched for. route and message
    // keep this render's values after the setters, hence the second trim below.
    setRoute(route.trim());
    setMessage(message.trim());
    onChange({ route: route.trim(), message: message.trim() });
  }
  return (
    <form onSubmit={search} className="flex flex-wrap items-end gap-x-4 gap-y-3">
      <WindowFilter label="时间窗口" days={days} options={LOG_WINDOWS} onChange={(next) => onChange({ days: next })} />
      <Field label="路由" className="w-48 max-md:w-full">
        <TextInput
          name="route"
          maxLength={200}
          placeholder="如 /teaching"
          value={route}
          onChange={(event) => setRoute(event.target.value)}
        />
      </Field>
      <Field label="错误文案" className="w-64 max-md:w-full">
        <TextInput
          name="message"
          // A link brings the whole message, which can be longer than what is typed.
          maxLength={Math.max(100, appliedMessage.length)}
          placeholder="匹配已脱敏摘要"
          value={message}
          onChange={(event) => setMessage(event.target.value)}
        />
      </Field>
      <ChoiceFilter
        label="处理状态"
        choices={RESOLUTIONS}
        value={resolution}
        onChange={(next) => onChange({ resolution: next })}
      />
      <Button type="submit">查询</Button>
    </form>
  );
}
