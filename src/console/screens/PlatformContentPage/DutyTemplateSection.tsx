/*
 * Shows how a resource's spreadsheet is mapped to the online duty roster, and lets editors set,
 * replace or remove that mapping. The section picks the usable spreadsheets out of the resource's
 * files and shows the form only if there is at least one. The form turns the stored template into
 * editable text, one task per line, and parses it back into a list when saving. Saving and
 * removing both go through the desk's write with the same client call; removing passes null for
 * the file and the template.
 */
import { useState } from 'react';
import {
  LONGEST_DUTY_TASK,
  LONGEST_DUTY_TEXT,
  MOST_CYCLE_DAYS,
  MOST_DUTY_TASKS,
} from '#class_org/contract/duty-roster.ts';
import { XLSX } from '#core/files/office-types.ts';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { savePublicResourceDutyTemplate } from '../../client/content-api.ts';
import type { PublicResource, PublicResourceFile } from '../../contract/public-resources.ts';
import { dutyCycleLabel, dutyTasksIn } from '../../model/content-texts.ts';
import type { ResourceDesk } from './use-resource-desk.ts';

/**
 * Previews, other formats and originals that are not yet ready are left out, so the form cannot
 * offer them as the source of a mapping.
 */
const isTable = ({ kind, mimeType, status }: PublicResourceFile) =>
  kind === 'ORIGINAL' && mimeType === XLSX && status === 'READY';

/**
 * The resource comes separately although the desk holds one too: the desk's may be missing, while
 * ResourceEditor passes this one after checking it.
 */
interface SectionProps {
  desk: ResourceDesk;
  resource: PublicResource;
  mayChange: boolean;
}

/** The blank duty roster that teachers may begin with online. */
export function DutyTemplateSection({ desk, resource, mayChange }: SectionProps) {
  const { toolTemplate, toolTemplateFileId } = resource.revision;
  // Searched among all the files, not just the usable spreadsheets, so the name still shows if the
  // original no longer qualifies for the form. If the file is gone, the summary says so instead.
  const original = resource.files.find(({ id }) => id === toolTemplateFileId);
  const tables = resource.files.filter(isTable);
  // Several parts can show at once. An editor of a mapped resource sees the summary, the form and
  // the remove button; without a usable spreadsheet the form gives way to a hint, but the mapping
  // can still be removed. Somebody who may not change it sees either the summary or the sentence
  // that there is no mapping.
  return (
    <section aria-label="值日表在线使用映射" className="flex flex-col gap-3 border-line border-t pt-4">
      <div>
        <h3 className="font-semibold text-ink">值日表在线使用</h3>
        <p className="text-small">
          仅空白 XLSX 可关联值日工具。工作表须从 A1
          开始：首行“事项、周一…”；之后每行一项工作，安排格留空。可选最后两行为“规则”“备注”，文字需与下面完全一致。带学生安排、公式或隐藏内容的文件会被拒绝。
        </p>
      </div>
      {toolTemplate ? (
        <div className="rounded-control bg-sunken px-4 py-3 text-small">
          <p className="text-ink">本修订版已设置映射 · {toolTemplate.cycleDays} 天循环</p>
          <p>对应原件：{original?.name ?? '原件不可用，请退回核查'}</p>
          <p>{toolTemplate.layout.tasks.join('、')}</p>
          {toolTemplate.layout.cellNotes.length > 0 ? (
            <p>
              另有 {toolTemplate.layout.cellNotes.length} 条通用格子说明，重新核对时会保留；如需删除，请先移除映射。
            </p>
          ) : null}
          <p className="text-ink-3">审核时请打开原件与预览，核对来源许可及通用规则；系统会核对空白结构与映射。</p>
        </div>
      ) : mayChange ? null : (
        <p className="text-small">本修订版未设置值日工具映射，仅可作为文档预览和下载。</p>
      )}
      {mayChange && tables.length === 0 ? (
        <p className="text-small">请先上传一份空白 XLSX 原文件，待文件处理完成后再设置映射。</p>
      ) : null}
      {mayChange && tables.length > 0 ? <MappingForm desk={desk} resource={resource} tables={tables} /> : null}
      {mayChange && toolTemplate ? (
        <ConfirmButton
          variant="ghost"
          confirmText="确认移除？"
          className="self-end"
          paused={desk.isBusy}
          onConfirm={() => desk.write(() => savePublicResourceDutyTemplate(resource, null, null), { keepsTexts: true })}
        >
          移除在线使用映射
        </ConfirmButton>
      ) : null}
    </section>
  );
}

function draftOf({ revision: { toolTemplate, toolTemplateFileId } }: PublicResource, tables: PublicResourceFile[]) {
  const layout = toolTemplate?.layout;
  // The one it was checked against may have been replaced.
  const original = tables.find(({ id }) => id === toolTemplateFileId) ?? tables[0];
  // Without a template this gives the first spreadsheet, five days and empty texts. Stored tasks
  // 扫地 and 倒垃圾 become two lines of one text. An empty file id, possible only without tables, keeps
  // the form from being valid.
  return {
    fileId: original?.id ?? '',
    cycleDays: toolTemplate?.cycleDays ?? 5,
    tasksText: layout?.tasks.join('\n') ?? '',
    rules: layout?.rules ?? '',
    remarks: layout?.remarks ?? '',
  };
}

function MappingForm({
  desk: { isBusy, write },
  resource,
  tables,
}: Omit<SectionProps, 'mayChange'> & { tables: PublicResourceFile[] }) {
  const [draft, setDraft] = useState(() => draftOf(resource, tables));
  // What is stored takes the place of what was typed, and the keyboard stays where it was.
  const version = `${resource.id} ${resource.rowVersion}`;
  // Remembers which resource and row version the draft was filled from. A save that raises the row
  // version from 3 to 4 therefore refills the fields, as does opening another resource.
  const [shown, setShown] = useState(version);
  // Setting state while rendering makes React drop this pass and render again before anything
  // stale is shown. The condition is needed: it is false on the next pass, and without it the
  // component would render forever.
  if (shown !== version) {
    setShown(version);
    setDraft(draftOf(resource, tables));
  }
  const { fileId, cycleDays, tasksText, rules, remarks } = draft;
  const stored = draftOf(resource, tables);
  // Compared with the stored texts rather than marked on the first key press, so typing something
  // and taking it back leaves nothing unsaved.
  useUnsavedWork(tasksText !== stored.tasksText || rules !== stored.rules || remarks !== stored.remarks);
  // Builds on the draft of the current render, so two calls within one event would lose the first.
  // Fields that change together belong in one call.
  const change = (fields: Partial<typeof draft>) => setDraft({ ...draft, ...fields });

  const tasks = dutyTasksIn(tasksText);
  // Tasks must be present, within the count and length limits, and distinct: 扫地 entered twice
  // gives two tasks but a set of one, which blocks saving. Rules and remarks may be empty. Their
  // length is checked before trimming, so what is sent can only be shorter.
  const isValid =
    fileId &&
    tasks.length > 0 &&
    tasks.length <= MOST_DUTY_TASKS &&
    new Set(tasks).size === tasks.length &&
    [rules, remarks].every((text) => text.length <= LONGEST_DUTY_TEXT) &&
    tasks.every((task) => task.length <= LONGEST_DUTY_TASK);
  // The form has no field for the cell notes, so they are carried over from the stored template;
  // otherwise each save would replace them with an empty list.
  const save = () =>
    write(
      () =>
        savePublicResourceDutyTemplate(resource, fileId, {
          kind: 'DUTY_ROSTER',
          schemaVersion: 1,
          cycleDays,
          layout: {
            tasks,
            rules: rules.trim(),
            remarks: remarks.trim(),
            cellNotes: resource.revision.toolTemplate?.layout.cellNotes ?? [],
          },
        }),
      { keepsTexts: true },
    );

  // A select reports its value as text, so the cycle length is turned back into a number before it
  // enters the draft. The choices run from 1 to MOST_CYCLE_DAYS, hence index + 1.
  return (
    <div data-unwatched className="grid gap-x-4 gap-y-3 md:grid-cols-2">
      <Field label="选择 XLSX 原件">
        <Select disabled={isBusy} value={fileId} onChange={(event) => change({ fileId: event.target.value })}>
          {tables.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </Select>
      </Field>
      <Field label="循环星期">
        <Select
          disabled={isBusy}
          value={cycleDays}
          onChange={(event) => change({ cycleDays: Number(event.target.value) })}
        >
          {Array.from({ length: MOST_CYCLE_DAYS }, (_, index) => (
            <option key={dutyCycleLabel(index + 1)} value={index + 1}>
              {dutyCycleLabel(index + 1)}
            </option>
          ))}
        </Select>
      </Field>
      <Field label="事项（每行一项，顺序须与 XLSX 一致）" className="md:col-span-2">
        <Textarea
          disabled={isBusy}
          placeholder={'擦黑板\n扫地\n倒垃圾'}
          value={tasksText}
          onChange={(event) => change({ tasksText: event.target.value })}
        />
      </Field>
      <Field label="通用规则（没有则留空）">
        <LimitedTextarea
          disabled={isBusy}
          maxLength={LONGEST_DUTY_TEXT}
          value={rules}
          onValueChange={(text) => change({ rules: text })}
          quiet
        />
      </Field>
      <Field label="通用备注（没有则留空）">
        <LimitedTextarea
          disabled={isBusy}
          maxLength={LONGEST_DUTY_TEXT}
          value={remarks}
          onValueChange={(text) => change({ remarks: text })}
          quiet
        />
      </Field>
      <Button
        variant="secondary"
        className="justify-self-end md:col-span-2"
        disabled={!isValid}
        paused={isBusy}
        onClick={save}
      >
        核对文件并保存映射
      </Button>
    </div>
  );
}
