/*
 * Places the form for a new submission beside the list of the viewer's earlier ones. Both work on
 * the same uploads and writes, so a running upload shows its progress in the form and below the
 * list, whichever side started it.
 */
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { ResourceLists } from '../use-resource-lists.ts';
import { useUploads } from '../use-uploads.ts';
import type { Writes } from '../use-writes.ts';
import { NewResourceForm } from './NewResourceForm.tsx';
import { OwnResource } from './OwnResource.tsx';

/** 我的投稿: from the first draft to what has become of it. */
export function OwnTab({
  circleId,
  lists,
  writes,
  onSaved,
}: {
  circleId: string;
  lists: ResourceLists;
  writes: Writes;
  onSaved: () => void;
}) {
  // Called once here and handed down; separate calls in the form and the rows would each have
  // their own progress.
  const uploads = useUploads(circleId);
  const { isLoading, own } = lists;
  // Before the first answer this is an empty list; the sentence about having no submissions waits
  // until loading ends.
  const items = own?.items ?? [];
  // Rows are keyed by resource id, so each keeps its open editor when a new reading changes the
  // order or the number of entries.
  return (
    <div className="grid items-start gap-4 max-md:gap-2 xl:grid-cols-[minmax(0,420px)_minmax(0,1fr)]">
      <NewResourceForm circleId={circleId} space={own?.quota} uploads={uploads} writes={writes} onSaved={onSaved} />
      <Sheet>
        <SheetHead title="投稿记录" />
        {isLoading && (
          <SheetPart>
            <StatusPanel compact tone="loading" title="正在加载投稿记录…" />
          </SheetPart>
        )}
        {!isLoading && items.length === 0 && (
          <SheetPart className="text-ink-2">你还没有投稿。保存草稿后，可检查附件并单独确认隐私声明再提交。</SheetPart>
        )}
        {/* Kept while it is read again: an open editor holds what was typed. */}
        <ul hidden={isLoading} className="divide-y divide-line border-line border-t empty:hidden">
          {items.map((resource) => (
            <OwnResource key={resource.id} circleId={circleId} resource={resource} uploads={uploads} writes={writes} />
          ))}
        </ul>
        {uploads.progress !== null && (
          <SheetPart role="status">附件上传中：{Math.round(uploads.progress * 100)}%</SheetPart>
        )}
      </Sheet>
    </div>
  );
}
