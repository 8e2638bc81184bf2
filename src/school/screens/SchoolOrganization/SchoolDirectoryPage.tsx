/*
 * Lays out the directory page: messages, a header, the units, the members and the entry dialog.
 * useDirectory is called once and its object passed whole to the parts, so the chosen unit, the
 * search text, the entries and the draft are one shared state. Picking a unit or typing a search
 * sets that state, and the parts draw again from it. The dialog stays mounted and opens by the
 * same state.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { PageMessage } from '../../parts/PageMessage.tsx';
import { EntryDialog } from './EntryDialog.tsx';
import { EntryRow } from './EntryRow.tsx';
import { UnitOptions } from './UnitOptions.tsx';
import { type Directory, useDirectory } from './use-directory.ts';

/**
 * Names the first choice in the unit list and also heads the members, so the two read alike.
 */
const EVERYBODY = '全部成员';

export function SchoolDirectoryPage({ initialQuery }: { initialQuery: string }) {
  // Hook state belongs to the component that calls it, so the parts below take this object as a
  // prop; a call of their own would not share the chosen unit or the draft.
  const directory = useDirectory(initialQuery);
  const { context, error, message, isBusy, isReading, readAgain, open } = directory;
  // Refreshing stays possible after an error, as the way to try again, while adding is disabled by
  // one. open(null) starts a new entry, where EntryRow passes an existing one.
  const header = (
    <PageHeader
      title="通讯录成员"
      description="学校成员与部门来自 Core；外部来源资料保持只读，Kelvo 权限独立管理。"
      actions={
        <>
          <Button variant="secondary" disabled={isBusy} onClick={() => void readAgain()}>
            <RefreshCw />
            刷新
          </Button>
          {context.canManage ? (
            <Button disabled={isBusy || error !== ''} onClick={() => open(null)}>
              <Plus />
              添加成员
            </Button>
          ) : null}
        </>
      }
    />
  );
  // An error stands above the list and does not replace it, so entries already read can stay in
  // view. aria-busy follows isReading, whereas the spinner in the list follows isLoading.
  return (
    <div className="flex flex-col gap-4 max-md:gap-2">
      <PageMessage besidePath>{message}</PageMessage>
      <PageShell header={header}>
        {error ? (
          <p role="alert" className="text-bad text-small max-md:px-4">
            {error} 请稍后重试。
          </p>
        ) : null}
        <div aria-busy={isReading} className="grid items-start gap-5 lg:grid-cols-[16rem_minmax(0,1fr)] max-md:gap-2">
          <UnitTree directory={directory} />
          <EntryList directory={directory} />
        </div>
        <EntryDialog directory={directory} />
      </PageShell>
    </div>
  );
}

/**
 * Deepest level that still moves a name to the right; beyond it the indent stays the same, which
 * leaves deep names some width.
 */
const MOST_INDENTED = 5;

function UnitTree({ directory }: { directory: Directory }) {
  const { tree, unitId, setUnitId, entries, isFrameRead } = directory;
  // Phones get a select in place of the tree. The hook runs on each render, ahead of the return,
  // as React requires.
  if (usePhone()) return <UnitSelect directory={directory} />;
  // Builds one row, for everybody as well as for a unit. Depth 2 gives 1.25 + 2 × 0.875 = 3rem of
  // padding, while depth 7 is cut to 5 and gives 5.625rem. aria-current is left off the other rows
  // rather than set to false, because the aria-[current] styles match as soon as the attribute is
  // present. A count of 0 is still drawn; undefined is not.
  const entry = (id: string, name: string, depth: number, count?: number) => (
    <li key={id}>
      <button
        type="button"
        aria-current={id === unitId ? 'true' : undefined}
        onClick={() => setUnitId(id)}
        style={{ paddingLeft: `${1.25 + Math.min(depth, MOST_INDENTED) * 0.875}rem` }}
        className="flex min-h-9 w-full items-center justify-between gap-3 py-1 pr-5 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 aria-[current]:bg-primary-soft aria-[current]:font-semibold aria-[current]:text-primary aria-[current]:shadow-[inset_3px_0_var(--color-primary)] max-md:min-h-11"
      >
        {name}
        {count === undefined ? null : <span className="text-ink-3 text-note">{count}</span>}
      </button>
    </li>
  );
  // The note that there are no units waits for isFrameRead, since an empty tree before that may
  // just not have been read.
  return (
    <Sheet aria-label="部门目录">
      <SheetHead title="部门" />
      <ul className="border-line border-t py-2">
        {entry('', EVERYBODY, 0, entries.length)}
        {tree.map(({ unit, depth }) => entry(unit.id, unit.name, depth))}
      </ul>
      {isFrameRead && tree.length === 0 ? <SheetPart className="text-small">尚未建立部门</SheetPart> : null}
    </Sheet>
  );
}

/**
 * Makes the same choice as the tree through the same setUnitId, so a unit stays chosen when the
 * layout changes between the two.
 */
function UnitSelect({ directory: { tree, unitId, setUnitId } }: { directory: Directory }) {
  return (
    <div className="px-4 pb-2">
      <Select aria-label="部门目录" value={unitId} onChange={({ target }) => setUnitId(target.value)}>
        <option value="">{EVERYBODY}</option>
        <UnitOptions tree={tree} />
      </Select>
    </div>
  );
}

function EntryList({ directory }: { directory: Directory }) {
  const { tree, unitId, query, setQuery, context, entries, isLoading } = directory;
  // undefined when no unit is chosen or the chosen id is not in the tree; the heading then falls
  // back to the text for everybody.
  const unitName = tree.find(({ unit }) => unit.id === unitId)?.unit.name;
  // Loading is tested before emptiness, or the no-match panel would show while entries are still
  // on their way. canReadSensitive changes just the description here; EntryRow shows whatever
  // phone and email an entry carries.
  return (
    <Sheet>
      <SheetHead
        title={unitName ?? EVERYBODY}
        description={context.canReadSensitive ? '已按权限显示联系方式' : '联系方式仅向获授权管理员显示'}
      >
        <SearchBox value={query} onChange={setQuery} placeholder="搜索姓名、职务或工号" className="w-62" />
      </SheetHead>
      <div className="border-line border-t">
        {isLoading ? (
          <p role="status" className="flex items-center justify-center gap-2 py-12 text-ink-3 text-small">
            <Spinner />
            正在加载通讯录…
          </p>
        ) : entries.length === 0 ? (
          <StatusPanel
            compact
            title="暂无匹配成员"
            description="调整部门或搜索条件后重试。"
            className="m-5 max-md:m-4"
          />
        ) : (
          <ul className="kit-rows">
            {entries.map((entry) => (
              <EntryRow key={entry.id} entry={entry} directory={directory} />
            ))}
          </ul>
        )}
      </div>
    </Sheet>
  );
}
