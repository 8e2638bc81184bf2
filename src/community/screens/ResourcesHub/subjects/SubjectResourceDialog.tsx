/*
 * Shows one subject resource in a dialog and picks the body by the resource's id: a check-in draft
 * for 'reading', a puzzle board for 'map-puzzle' and a plain notice for the rest. The parent
 * decides what is open by passing a resource, and closes the dialog by passing null. A local copy
 * of the last resource keeps title and body filled once the prop has gone back to null.
 */
import { BookOpen } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import type { SubjectResource } from '../../../model/subject-resources.ts';
import { DialogNote } from './DialogNote.tsx';
import { MapPuzzleBoard } from './MapPuzzleBoard.tsx';
import { ReadingCheckinDraft } from './ReadingCheckinDraft.tsx';

export function SubjectResourceDialog({
  resource,
  onClose,
}: {
  resource: SubjectResource | null;
  onClose: () => void;
}) {
  // Still drawn while it closes.
  const [shown, setShown] = useState(resource);
  // Setting state while rendering makes React render again at once with the new resource. The
  // comparison ends that loop, and null is skipped so the last resource stays.
  if (resource && resource !== shown) setShown(resource);
  return (
    <Dialog
      open={resource !== null}
      onClose={onClose}
      width={shown?.id === 'map-puzzle' ? 'lg' : 'md'}
      title={
        <span className="flex items-center gap-2">
          <BookOpen className="text-ink-3" />
          {shown?.title}
        </span>
      }
      description={shown?.description}
    >
      <div className="pb-1">
        {shown?.id === 'reading' ? (
          <ReadingCheckinDraft onClose={onClose} />
        ) : shown?.id === 'map-puzzle' ? (
          <MapPuzzleBoard onClose={onClose} />
        ) : (
          <DraftReady onClose={onClose} />
        )}
      </div>
    </Dialog>
  );
}

function DraftReady({ onClose }: { onClose: () => void }) {
  return (
    <>
      <DialogNote title="资源草稿已准备好">
        这里会保留学科资源的轻量入口。先从示例开始，再按班级和年级补充内容，避免老师面对空白画布。
      </DialogNote>
      <div className="mt-4 flex justify-end">
        <Button onClick={onClose}>知道了</Button>
      </div>
    </>
  );
}
