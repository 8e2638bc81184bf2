/*
 * Shows the units as a directory grouped by kind, with the details of the chosen one beside it.
 * The choice, the open groups and the editor all live in the units object passed in, so the
 * directory only reports presses to it and the other parts follow on the next render. The
 * directory is open to readers as well; adding and editing need the right to manage.
 */
import { ChevronDown, ChevronRight, Plus } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { UNIT_KIND_LABELS, UNIT_KINDS } from '../../../contract/units.ts';
import type { Console } from '../use-console.ts';
import { UnitDetail } from './UnitDetail.tsx';
import { UnitEditor } from './UnitEditor.tsx';
import type { UnitEditing } from './use-unit-editor.ts';

/**
 * The hint to choose a unit is hidden below the lg width, where the two columns become one and the
 * hint would only take up room under the directory.
 */
export function Departments({ console, units }: { console: Console; units: UnitEditing }) {
  const { chosen } = units;
  return (
    <div className="grid items-start gap-5 lg:grid-cols-[18.75rem_minmax(0,1fr)] max-md:gap-2">
      <div className="flex flex-col gap-4 max-md:gap-2">
        <UnitDirectory console={console} units={units} />
        {console.canManage ? <UnitEditor console={console} units={units} /> : null}
      </div>
      {chosen ? (
        <UnitDetail console={console} units={units} unit={chosen} />
      ) : (
        <StatusPanel title="选择左侧部门查看详情与授权" className="max-lg:hidden" />
      )}
    </div>
  );
}

/**
 * A press on a unit goes to units.choose, and Departments then draws its details. The current
 * entry is found by comparing ids and not objects, so it still matches when a reload brings new
 * objects. aria-current is undefined on the others because the styles react to the attribute's
 * presence.
 */
function UnitDirectory({ console: { bundle, canManage, isLoading }, units }: { console: Console; units: UnitEditing }) {
  const all = bundle?.organizationUnits ?? [];
  // Walks the kinds and not the units, so groups keep the order of UNIT_KINDS however the bundle
  // is sorted. Kinds without units are dropped: three units of two kinds make two groups, whose
  // counts add up to 3.
  const groups = UNIT_KINDS.map((kind) => ({ kind, members: all.filter((unit) => unit.kind === kind) })).filter(
    ({ members }) => members.length > 0,
  );
  // Opening the editor with null asks for a new unit, and the button pauses during a save. The
  // list's frame is hidden when it has no children, or its border would show under the text for an
  // empty directory.
  return (
    <Sheet>
      <SheetHead kicker="组织架构" title="部门目录">
        {canManage ? (
          <Button variant="secondary" size="sm" paused={units.isSaving} onClick={() => units.open(null)}>
            <Plus />
            新增
          </Button>
        ) : null}
      </SheetHead>
      {groups.length === 0 ? (
        <SheetPart className="text-small">{isLoading ? '正在读取组织单元…' : '暂无组织单元数据。'}</SheetPart>
      ) : null}
      <div className="border-line border-t py-2 empty:hidden">
        {groups.map(({ kind, members }) => {
          // Read from units and not from local state, so unmounting this section doesn't by itself
          // forget which groups are open.
          const isOpen = units.openKinds.includes(kind);
          return (
            <section key={kind} aria-label={UNIT_KIND_LABELS[kind]}>
              <button
                type="button"
                aria-expanded={isOpen}
                onClick={() => units.toggleKind(kind)}
                className="flex h-10 w-full items-center gap-2 px-5 text-ink transition-colors hover:bg-sunken focus-visible:-outline-offset-2 max-md:h-11 max-md:px-4"
              >
                {isOpen ? <ChevronDown aria-hidden="true" /> : <ChevronRight aria-hidden="true" />}
                {UNIT_KIND_LABELS[kind]}（{members.length}）
              </button>
              {isOpen ? (
                <ul>
                  {members.map((unit) => (
                    <li key={unit.id}>
                      <button
                        type="button"
                        aria-current={unit.id === units.chosen?.id ? 'true' : undefined}
                        onClick={() => units.choose(unit)}
                        className="flex min-h-9 w-full items-center justify-between gap-3 py-1 pr-5 pl-11 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 aria-[current]:bg-primary-soft aria-[current]:font-semibold aria-[current]:text-primary aria-[current]:shadow-[inset_3px_0_var(--color-primary)] max-md:min-h-11 max-md:pr-4"
                      >
                        <span className="min-w-0">{unit.name}</span>
                        <span className="max-w-24 truncate text-ink-3 text-note">{unit.code}</span>
                      </button>
                    </li>
                  ))}
                </ul>
              ) : null}
            </section>
          );
        })}
      </div>
    </Sheet>
  );
}
