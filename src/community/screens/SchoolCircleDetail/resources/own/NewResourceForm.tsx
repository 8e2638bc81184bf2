/*
 * Creates a draft from the typed texts and then uploads the chosen files to it. If the upload
 * breaks off, the draft and the files that arrived are remembered, and another press with the same
 * texts goes on with that draft. Before that the server's own list is asked whether the draft is
 * still unchanged. Success empties the texts and files and calls onSaved; the lists are read again
 * either way.
 */
import { useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { ProgressBar } from '#core/kit/Progress.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { toastError } from '#core/toasts.tsx';
import { createCircleResource, listMyCircleResources } from '../../../../client/circle-resources.ts';
import { uploadIdentity } from '../../../../client/upload-keys.ts';
import {
  type CircleResourceCategory,
  type CircleResourceFields,
  type CircleResourceSpace,
  resourceLimits,
} from '../../../../contract/circle-resources.ts';
import { CategorySelect } from '../CategorySelect.tsx';
import type { Uploads } from '../use-uploads.ts';
import type { Writes } from '../use-writes.ts';
import { FilesButton } from './FilesButton.tsx';
import { StorageSpace } from './StorageSpace.tsx';

/**
 * Builds the object with a fixed key order and drops other properties, which the comparison below
 * relies on.
 */
const fieldsOf = ({ title, description, category }: CircleResourceFields) => ({ title, description, category });
/**
 * Compares the JSON text, so the same values in another key order would count as different.
 */
const isSame = (one: object, other: object) => JSON.stringify(one) === JSON.stringify(other);

/** A draft that is there without all its files: the next press goes on with it. */
interface Unfinished {
  /**
   * The trimmed texts the draft was created with; other texts on the next press mean another
   * draft.
   */
  fields: CircleResourceFields;
  id: string;
  /** The id there of each file that has arrived. Chosen again, it is the same one. */
  stored: Map<string, string>;
}

export function NewResourceForm({
  circleId,
  space,
  uploads,
  writes,
  onSaved,
}: {
  circleId: string;
  /**
   * Undefined until the viewer's own list has been read; the storage block is then left out.
   */
  space: CircleResourceSpace | undefined;
  uploads: Uploads;
  writes: Writes;
  onSaved: () => void;
}) {
  const [title, setTitle] = useState('');
  const [description, setDescription] = useState('');
  const [category, setCategory] = useState<CircleResourceCategory>('LESSON_PLAN');
  // A new choice replaces the earlier one and does not add to it.
  const [files, setFiles] = useState<File[]>([]);
  // A ref, because it changes in the middle of an upload and nothing on screen depends on it.
  const unfinished = useRef<Unfinished>(undefined);
  // The preset category does not count as work; text other than blanks or a chosen file does.
  useUnsavedWork(Boolean(title.trim() || description.trim() || files.length > 0));

  /** The draft that the last press left behind, if nobody has gone on with it elsewhere. */
  async function findUnfinished(fields: CircleResourceFields): Promise<Unfinished | undefined> {
    const last = unfinished.current;
    // Changed texts are not written into the old draft; the caller creates a new one.
    if (!last || !isSame(last.fields, fields)) return undefined;
    const { items } = await listMyCircleResources(circleId);
    // A draft that was deleted or already submitted is not found here.
    const draft = items.find(({ id, status }) => id === last.id && status === 'DRAFT');
    // Texts edited in the meantime, for example in the list of own drafts, also rule it out.
    if (!draft || !isSame(fields, fieldsOf(draft))) return undefined;
    // Files removed from the draft since then must be uploaded again. If A and B were stored and
    // the draft now holds only A, B drops out of the map and counts as missing.
    const there = new Set(draft.files.map(({ id }) => id));
    return { ...last, stored: new Map([...last.stored].filter(([, id]) => there.has(id))) };
  }

  // Takes up the unfinished draft or creates one, then uploads what it lacks. Any failure is
  // thrown on to writes.work.
  async function saveDraft(fields: CircleResourceFields) {
    const draft = (await findUnfinished(fields)) ?? {
      fields,
      id: (await createCircleResource(circleId, fields)).id,
      stored: new Map(),
    };
    // Set before the upload starts, so that a failure or a cancel leaves something to go on with.
    unfinished.current = draft;
    // The draft id is part of the identity, so the same file in another draft is a different
    // upload.
    const identityOf = (file: File) => uploadIdentity(circleId, draft.id, file);
    // With three files chosen and two stored, only the third is uploaded.
    const missing = files.filter((file) => !draft.stored.has(identityOf(file)));
    // Each arrival is noted at once in the map that the ref also holds, so files before a failure
    // are not sent twice.
    await uploads.uploadAll(draft.id, missing, (file, { id }) => draft.stored.set(identityOf(file), id));
    // Reached only when every upload succeeded; the next press then starts a new draft.
    unfinished.current = undefined;
  }

  // Checks the title, saves, and clears the form only after success.
  async function save() {
    const fields = fieldsOf({ title: title.trim(), description: description.trim(), category });
    // The required attribute lets a title of blanks through; after trimming it is caught here.
    if (!fields.title) {
      toastError('请先填写资源名称');
      return;
    }
    const isDone = await writes.work(() => saveDraft(fields), {
      done: files.length > 0 ? '草稿已保存，确认附件无学生个人信息后再提交审核' : '草稿已保存，可继续补充附件',
      failed: '保存失败；草稿可能已创建，请到“我的投稿”刷新后继续',
    });
    if (isDone) {
      // The category stays as chosen for the next submission.
      setTitle('');
      setDescription('');
      setFiles([]);
      onSaved();
    }
    // Runs after a failure too, because the draft may exist by then and should show up in the
    // list.
    void writes.reload();
  }

  return (
    <Sheet>
      <SheetHead title="新建投稿" />
      <form
        className="flex flex-col gap-3 px-5 pb-5 max-md:px-4"
        onSubmit={(event) => {
          // Keeps the browser from sending the form itself and loading the page anew.
          event.preventDefault();
          // Stops a second submit from starting while another write runs.
          if (!writes.isBusy) void save();
        }}
      >
        {space && <StorageSpace space={space} />}
        <Field label="资源名称" required>
          <TextInput
            required
            maxLength={resourceLimits.title}
            placeholder="例如：三年级分数单元练习"
            value={title}
            onChange={(event) => setTitle(event.target.value)}
          />
        </Field>
        <Field label="类别">
          <CategorySelect value={category} onChange={setCategory} />
        </Field>
        <Field label="简单说明">
          <Textarea
            data-unwatched
            maxLength={resourceLimits.description}
            placeholder="适用年级、学科或使用建议（请勿填写学生个人信息）"
            value={description}
            onChange={(event) => setDescription(event.target.value)}
          />
        </Field>
        <div className="flex flex-col gap-1">
          <span className="text-small">附件</span>
          <FilesButton onFiles={setFiles} disabled={writes.isBusy} className="self-start">
            {files.length > 0 ? '重新选择附件' : '选择附件'}
          </FilesButton>
          {files.map((file) => (
            <span key={`${file.name}${file.size}${file.lastModified}`} className="text-ink text-small wrap-anywhere">
              {file.name}
            </span>
          ))}
          <p className="text-ink-3 text-note">
            支持 PDF、DOCX、XLSX、PPTX、JPEG、PNG；单个文件不超过 50 MiB，每份投稿最多 5 个附件。
          </p>
        </div>
        {uploads.progress !== null && (
          <div>
            <p className="flex items-center justify-between gap-3">
              <span role="status">附件上传中：{Math.round(uploads.progress * 100)}%</span>
              <Button variant="ghost" size="sm" onClick={uploads.cancel}>
                取消上传
              </Button>
            </p>
            <ProgressBar percent={uploads.progress * 100} label="附件上传进度" />
          </div>
        )}
        <Button type="submit" loading={writes.isBusy} loadingText="正在保存…">
          保存为草稿
        </Button>
      </form>
    </Sheet>
  );
}
