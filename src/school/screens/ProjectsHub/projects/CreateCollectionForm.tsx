/*
 * Draws the fields of a new project without keeping any state. Each field is read from draft, each
 * edit goes up as a whole new draft, and submitting calls onCreate with nothing passed along. The
 * parent must therefore store what onChange gives it, or typing has no effect, and it also checks
 * the draft before sending.
 */
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import {
  COLLECTION_KINDS,
  LONGEST_CATEGORY,
  LONGEST_COLLECTION_TITLE,
  LONGEST_DESCRIPTION,
  type TaskCollectionKind,
} from '../../../contract/task-collections.ts';
import { type CollectionDraft, kindLabels } from '../../../model/task-collections.ts';

export function CreateCollectionForm({
  draft,
  isBusy,
  onChange,
  onCreate,
}: {
  draft: CollectionDraft;
  /**
   * Disables only the submit button; the fields can still be edited during a write.
   */
  isBusy: boolean;
  onChange: (draft: CollectionDraft) => void;
  onCreate: () => void;
}) {
  // The patch is spread last, so it wins: { kind: 'PROJECT', title: 'A' } with { title: 'AB' }
  // keeps its kind and gets the title 'AB'. It builds on the draft of this render, so a second
  // change in the same event would undo the first.
  const change = (patch: Partial<CollectionDraft>) => onChange({ ...draft, ...patch });
  return (
    <Sheet className="mb-4 max-md:mb-2">
      <SheetHead title="新建项目" description="创建后先处于草稿，需显式提交审核。" />
      <form
        className="grid gap-3 px-5 pb-4 max-md:px-4 sm:grid-cols-[10rem_minmax(0,1fr)_14rem]"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault();
          onCreate();
        }}
      >
        <Field label="类型">
          <Select value={draft.kind} onChange={(event) => change({ kind: event.target.value as TaskCollectionKind })}>
            {COLLECTION_KINDS.map((kind) => (
              <option key={kind} value={kind}>
                {kindLabels[kind]}
              </option>
            ))}
          </Select>
        </Field>
        <Field label="名称">
          <TextInput
            autoFocus
            maxLength={LONGEST_COLLECTION_TITLE}
            value={draft.title}
            onChange={(event) => change({ title: event.target.value })}
          />
        </Field>
        <Field label="分类（可选）">
          <TextInput
            maxLength={LONGEST_CATEGORY}
            value={draft.category}
            onChange={(event) => change({ category: event.target.value })}
          />
        </Field>
        <Field label="说明（可选）" className="sm:col-span-3">
          <LimitedTextarea
            maxLength={LONGEST_DESCRIPTION}
            value={draft.description}
            onValueChange={(description) => change({ description })}
          />
        </Field>
        <div className="flex justify-end sm:col-span-3">
          <Button type="submit" disabled={isBusy} className="max-md:w-full">
            创建项目
          </Button>
        </div>
      </form>
    </Sheet>
  );
}
