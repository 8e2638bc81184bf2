/*
 * Collects a title, an optional description and an optional deadline for one chore and hands them
 * up as a single object. The three inputs share one state object, and the trimmed title gates both
 * the button and `publish`. Nothing is stored or sent here: the promise returned by the caller
 * decides whether the fields are cleared.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';

export interface NewChore {
  title: string;
  description: string;
  /** An instant, or null. */
  dueAt: string | null;
}

/** Keeps browsers from taking years of five digits. */
const LATEST = '9999-12-31T23:59';
const EMPTY = { title: '', description: '', due: '' };

/** `onPublish` says whether it is done: until then what was typed stays. */
export function PublishForm({
  hidden,
  disabled,
  isPublishing,
  onPublish,
}: {
  hidden: boolean;
  disabled: boolean;
  isPublishing: boolean;
  onPublish: (chore: NewChore) => Promise<boolean>;
}) {
  const [form, setForm] = useState(EMPTY);
  // Merges into the `form` of the current render, so two calls from one event would lose the first
  // patch; each input makes one.
  const change = (patch: Partial<typeof EMPTY>) => setForm({ ...form, ...patch });
  const title = form.title.trim();

  async function publish() {
    // Repeats the button's condition, so a submit that reaches the form another way still cannot
    // publish a title of mere spaces.
    if (disabled || !title) return;
    // The input yields a local time without a zone, which `Date` reads in the browser's own: at
    // UTC+8, 2030-05-01T08:00 becomes 2030-05-01T00:00:00.000Z. An empty field must skip this,
    // since `toISOString` throws on an invalid date.
    const dueAt = form.due ? new Date(form.due).toISOString() : null;
    if (await onPublish({ title, description: form.description.trim(), dueAt })) setForm(EMPTY);
  }

  return (
    <Sheet hidden={hidden}>
      <SheetHead title="发布一件班级小事" />
      <form
        className="flex flex-wrap items-center gap-2 px-5 pb-2 max-md:px-4"
        onSubmit={(event) => {
          event.preventDefault();
          void publish();
        }}
      >
        <TextInput
          aria-label="班级小事标题"
          placeholder="例如：整理图书角"
          value={form.title}
          onChange={(event) => change({ title: event.target.value })}
          className="flex-1 basis-52"
        />
        <TextInput
          aria-label="班级小事说明"
          placeholder="补充完成标准（可选）"
          value={form.description}
          onChange={(event) => change({ description: event.target.value })}
          className="flex-2 basis-72"
        />
        <div className="flex items-center gap-2 max-md:w-full">
          <label htmlFor="chore-due" className="shrink-0 text-small">
            截止时间
          </label>
          <TextInput
            id="chore-due"
            type="datetime-local"
            max={LATEST}
            value={form.due}
            onChange={(event) => change({ due: event.target.value })}
            className="md:w-50"
          />
        </div>
        <Button
          type="submit"
          disabled={disabled || !title}
          loading={isPublishing}
          loadingText="发布中…"
          className="max-md:w-full"
        >
          发布
        </Button>
      </form>
      <p className="px-5 pb-4 text-ink-3 text-note max-md:px-4">只有班主任可以发布；班干部在学生端认领后再拆分任务。</p>
    </Sheet>
  );
}
