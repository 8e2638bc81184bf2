/*
 * Renders the sheet for one organization unit: a header with its kind, name, code and manager, and
 * the parts for teacher grants and class scope below it. `canManage` picks between two forms: with
 * it the header gains edit and archive buttons and both lower parts are mounted, without it a
 * read-only notice takes their place. The header's buttons act through `units`, whose state lives
 * outside this component. The lower parts carry `choiceKey` in their keys, so choosing the same
 * unit once more mounts them afresh.
 */
import { Archive, Pencil, X } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { type OrganizationUnit, UNIT_KIND_LABELS } from '../../../contract/units.ts';
import { useChosenInView } from '../../../parts/use-chosen-in-view.ts';
import type { Console } from '../use-console.ts';
import { ClassScope } from './ClassScope.tsx';
import { TeacherGrants } from './TeacherGrants.tsx';
import type { UnitEditing } from './use-unit-editor.ts';

/** One unit with who may reach it and which classes belong to it. */
export function UnitDetail({ console, units, unit }: { console: Console; units: UnitEditing; unit: OrganizationUnit }) {
  const { canManage } = console;
  // An empty `managerName` is treated like a missing one further down: `||` shows the placeholder
  // text for both, where `??` would leave a blank after the dot.
  const { id, kind, code, name, managerName } = unit;
  const sheet = useChosenInView(id);
  return (
    <Sheet ref={sheet} aria-label={name} className="scroll-mt-(--top-bar)">
      <header className="flex flex-wrap items-center gap-2 px-5 py-4 max-md:px-4">
        <div className="min-w-0 flex-1 max-md:basis-[calc(100%-52px)]">
          <p className="text-ink-3 text-note">{UNIT_KIND_LABELS[kind]}</p>
          <h2 className="font-semibold text-ink text-page">{name}</h2>
          <p className="text-small">
            代码 {code} · {managerName || '暂未指定负责人'}
          </p>
        </div>
        {canManage ? (
          <>
            <Button variant="secondary" onClick={() => units.open(unit)} className="max-md:order-1">
              <Pencil />
              编辑
            </Button>
            <ConfirmButton
              variant="danger"
              aria-label="归档组织单元"
              data-tooltip="归档组织单元"
              confirmText="确认归档组织单元？"
              paused={units.isSaving}
              onConfirm={() => void units.archive(unit)}
              className="max-md:order-1"
            >
              <Archive />
            </ConfirmButton>
          </>
        ) : null}
        <IconButton label="关闭详情" onClick={() => units.choose(null)}>
          <X />
        </IconButton>
      </header>
      {canManage ? (
        <>
          <TeacherGrants key={`grants ${units.choiceKey}`} console={console} unitId={id} />
          <ClassScope key={`classes ${units.choiceKey}`} console={console} unitId={id} />
        </>
      ) : (
        <SheetPart className="text-small">当前为只读权限，无法管理授权与班级范围。</SheetPart>
      )}
    </Sheet>
  );
}
