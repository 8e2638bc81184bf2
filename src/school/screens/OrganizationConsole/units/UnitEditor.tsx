/*
 * Draws the form in which an organization unit is made or changed, with its values held entirely
 * by the draft in `units`. Each field hands just its own part to `change`, which merges it, and
 * the new draft comes back as the values shown. Submitting calls `save`, while the cross and the
 * cancel button call `close`.
 */
import { X } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import {
  LONGEST_REASON,
  LONGEST_UNIT_CODE,
  LONGEST_UNIT_NAME,
  UNIT_KIND_LABELS,
  UNIT_KINDS,
} from '../../../contract/units.ts';
import type { Console } from '../use-console.ts';
import type { UnitEditing } from './use-unit-editor.ts';

/**
 * Needs the console only for `bundle`, which lists the possible managers; until that is there, the
 * choice of nobody is the sole option. That option has the value '', stored in the draft as null
 * and turned back into '' for the select, whose value can't be null.
 */
export function UnitEditor({ console: { bundle }, units }: { console: Console; units: UnitEditing }) {
  const { draft, isEditing, isSaving, change, close, save } = units;
  // The draft doubles as the open state of the card: setting it to null, by closing or after a
  // write that went through, makes the card vanish.
  if (!draft) return null;
  return (
    <Sheet aria-label={isEditing ? '编辑组织单元' : '新建组织单元'}>
      <SheetHead title={isEditing ? '编辑组织单元' : '新建组织单元'}>
        <IconButton label="关闭组织单元编辑" size="icon-sm" onClick={close}>
          <X />
        </IconButton>
      </SheetHead>
      <SheetPart>
        <form
          noValidate
          className="flex flex-col gap-3"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew, losing
            // the draft. As `noValidate` turns off the browser's own checks, the message about
            // missing input comes from `save`.
            event.preventDefault();
            void save();
          }}
        >
          <Field label="类型">
            <Select
              value={draft.kind}
              onChange={({ target }) => change({ kind: UNIT_KINDS.find((kind) => kind === target.value) })}
            >
              {UNIT_KINDS.map((kind) => (
                <option key={kind} value={kind}>
                  {UNIT_KIND_LABELS[kind]}
                </option>
              ))}
            </Select>
          </Field>
          <Field label="代码">
            <TextInput
              autoFocus
              placeholder="例如：MATH"
              maxLength={LONGEST_UNIT_CODE}
              value={draft.code}
              onChange={({ target }) => change({ code: target.value })}
            />
          </Field>
          <Field label="名称">
            <TextInput
              placeholder="例如：数学科组"
              maxLength={LONGEST_UNIT_NAME}
              value={draft.name}
              onChange={({ target }) => change({ name: target.value })}
            />
          </Field>
          <Field label="负责人">
            <Select
              value={draft.managerTeacherProfileId ?? ''}
              onChange={({ target }) => change({ managerTeacherProfileId: target.value || null })}
            >
              <option value="">暂不指定</option>
              {(bundle?.profiles ?? []).map(({ id, displayName }) => (
                <option key={id} value={id}>
                  {displayName}
                </option>
              ))}
            </Select>
          </Field>
          <Field label="变更原因">
            <TextInput
              maxLength={LONGEST_REASON}
              value={draft.reason}
              onChange={({ target }) => change({ reason: target.value })}
            />
          </Field>
          <div className="flex justify-end gap-2">
            <Button variant="secondary" onClick={close}>
              取消
            </Button>
            <Button type="submit" loading={isSaving}>
              保存
            </Button>
          </div>
        </form>
      </SheetPart>
    </Sheet>
  );
}
