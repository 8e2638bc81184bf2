/*
 * Shows the units as one flat table from which a manager opens the editor or the grants of a unit.
 * Both actions only change the shared units object; the editor and the details above the table are
 * then drawn from it. The table is drawn from the bundle, in the order in which the units arrive
 * there.
 */
import { Plus } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { UNIT_KIND_LABELS } from '../../../contract/units.ts';
import type { Console } from '../use-console.ts';
import { UnitDetail } from './UnitDetail.tsx';
import { UnitEditor } from './UnitEditor.tsx';
import type { UnitEditing } from './use-unit-editor.ts';

/**
 * Without the right to manage there is no column of actions, so nothing in this table chooses a
 * unit. The heading and the cells test canManage separately and must stay in step, with four
 * columns for a manager and three for a reader.
 */
export function Permissions({ console, units }: { console: Console; units: UnitEditing }) {
  const { bundle, canManage, isLoading } = console;
  // No bundle and a bundle without units both give an empty list; isLoading decides which text is
  // shown for it.
  const all = bundle?.organizationUnits ?? [];
  // Editing and granting are separate states: open(unit) fills the editor, open(null) starts a new
  // unit, and choose(unit) brings up the details. Opening the editor pauses during a save, while
  // choosing a unit stays possible.
  return (
    <>
      {canManage ? <UnitEditor console={console} units={units} /> : null}
      {units.chosen ? <UnitDetail console={console} units={units} unit={units.chosen} /> : null}
      <Sheet>
        <SheetHead kicker="访问授权" title="组织单元权限" description="管理各组织单元的教师授权与班级范围。">
          {canManage ? (
            <Button variant="secondary" size="sm" paused={units.isSaving} onClick={() => units.open(null)}>
              <Plus />
              新建组织单元
            </Button>
          ) : null}
        </SheetHead>
        {all.length === 0 ? (
          <SheetPart className="text-small">{isLoading ? '正在读取组织单元…' : '暂无组织单元数据。'}</SheetPart>
        ) : (
          <Table>
            <thead>
              <tr>
                <th>组织单元</th>
                <th className="max-md:hidden">类型 / 代码</th>
                <th className="max-md:hidden">负责人</th>
                {canManage ? <th className="text-right! print:hidden">操作</th> : null}
              </tr>
            </thead>
            <tbody>
              {all.map((unit) => (
                <tr key={unit.id} aria-selected={unit.id === units.chosen?.id}>
                  <th scope="row">
                    {unit.name}
                    <span className="block font-normal text-ink-3 text-note md:hidden">
                      {[UNIT_KIND_LABELS[unit.kind], unit.code, unit.managerName || '暂未指定负责人'].join(' · ')}
                    </span>
                  </th>
                  <td className="max-md:hidden">
                    {UNIT_KIND_LABELS[unit.kind]} · {unit.code}
                  </td>
                  <td className="max-md:hidden">{unit.managerName || '暂未指定'}</td>
                  {canManage ? (
                    <td className="whitespace-nowrap text-right!">
                      <Button variant="ghost" size="sm" paused={units.isSaving} onClick={() => units.open(unit)}>
                        编辑
                      </Button>
                      <Button variant="ghost" size="sm" className="-mr-2.5" onClick={() => units.choose(unit)}>
                        授权
                      </Button>
                    </td>
                  ) : null}
                </tr>
              ))}
            </tbody>
          </Table>
        )}
      </Sheet>
    </>
  );
}
