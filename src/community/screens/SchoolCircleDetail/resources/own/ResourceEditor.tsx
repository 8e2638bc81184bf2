/*
 * Edits the title, category and description of one resource in local state, apart from the
 * resource itself until they are saved. Saving sends all three through writes.work, then closes
 * the editor and has the lists read again. Closing by the cancel button just calls onClose and
 * sends nothing.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { updateCircleResource } from '../../../../client/circle-resources.ts';
import { type CircleResource, resourceLimits } from '../../../../contract/circle-resources.ts';
import { CategorySelect } from '../CategorySelect.tsx';
import type { Writes } from '../use-writes.ts';

export function ResourceEditor({
  circleId,
  resource,
  writes,
  onClose,
}: {
  circleId: string;
  resource: CircleResource;
  writes: Writes;
  onClose: () => void;
}) {
  // The resource gives the initial values at mount only; a newer resource passed in later does not
  // replace what has been typed.
  const [title, setTitle] = useState(resource.title);
  const [category, setCategory] = useState(resource.category);
  const [description, setDescription] = useState(resource.description);

  // Compares the untrimmed text, so even an added space counts as unsaved work.
  useUnsavedWork(title !== resource.title || category !== resource.category || description !== resource.description);

  async function save() {
    const fields = { title: title.trim(), description: description.trim(), category };
    const steps = () => updateCircleResource(circleId, resource.id, fields);
    // After a failure the editor stays open with the typed text, ready for another try.
    if (!(await writes.work(steps, { done: '投稿草稿已更新', failed: '草稿更新失败' }))) return;
    // Closes without waiting for the reload, whose outcome no longer concerns this editor.
    onClose();
    void writes.reload();
  }

  return (
    <div className="mt-3 grid gap-2 border-line border-t pt-3">
      <div className="grid gap-2 md:grid-cols-[1fr_160px]">
        <TextInput
          aria-label="修改资源名称"
          maxLength={resourceLimits.title}
          value={title}
          onChange={(event) => setTitle(event.target.value)}
        />
        <CategorySelect aria-label="修改资源类别" value={category} onChange={setCategory} />
      </div>
      <Textarea
        data-unwatched
        aria-label="修改资源说明"
        maxLength={resourceLimits.description}
        value={description}
        onChange={(event) => setDescription(event.target.value)}
      />
      <div className="flex justify-end gap-2">
        <Button variant="secondary" size="sm" onClick={onClose}>
          取消
        </Button>
        <Button size="sm" disabled={writes.isBusy || !title.trim()} onClick={save}>
          保存修改
        </Button>
      </div>
    </div>
  );
}
