/*
 * Shows the saved snapshots of a class, each with a thumbnail, a name that can be edited in place,
 * its time and a delete button. SnapshotEntry switches between a name button and the SnapshotName
 * input. The input sends text up while it is typed and reports once more how editing ended, by key
 * or by leaving the field. That answer decides whether focus returns to the name.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { isComposing } from '#core/kit/is-composing.ts';
import { TextInput } from '#core/kit/TextInput.tsx';
import { formatSnapshotTime, type SeatSnapshot } from '../../../model/seat-snapshots.ts';
import { useVersions } from '../page/use-versions.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { SnapshotThumbnail } from './SnapshotThumbnail.tsx';

/** The saved plans of the class, newest first. */
export function SnapshotTimeline() {
  // Taken in the order in which the draft holds them; nothing is sorted here.
  const { snapshots } = useSeatingWorkbench().draft;
  if (snapshots.length === 0) return <p className="text-ink-3 text-small">还没有座位快照，保存后会出现在这里。</p>;
  return (
    <section aria-label="座位快照时间轴">
      <ol className="-mx-2">
        {snapshots.map((snapshot) => (
          <SnapshotEntry key={snapshot.id} snapshot={snapshot} />
        ))}
      </ol>
    </section>
  );
}

function SnapshotEntry({ snapshot: { id, name, createdAt, record } }: { snapshot: SeatSnapshot }) {
  const { selectedSnapshotId } = useSeatingWorkbench().draft;
  const { selectSnapshot, renameSnapshot, endRenaming, deleteSnapshot } = useVersions();
  const [isEditing, setEditing] = useState(false);
  /** Who ends by a key goes on from the name. */
  const [isByKey, setByKey] = useState(false);
  const isSelected = id === selectedSnapshotId;
  return (
    <li
      className={classNames('flex items-center gap-3 rounded-control px-2 py-1.5', isSelected && 'bg-primary-soft')}
      aria-current={isSelected || undefined}
    >
      <button
        type="button"
        aria-label={`查看此时排布：${name}`}
        data-tooltip="查看此时排布"
        onClick={() => selectSnapshot(id)}
        className="shrink-0 rounded-stamp"
      >
        <SnapshotThumbnail layout={record.plan.layout} />
      </button>
      <div className="min-w-0 flex-1">
        {isEditing ? (
          <SnapshotName
            name={name}
            onChange={(text) => renameSnapshot(id, text)}
            onEnd={(byKey) => {
              endRenaming(id);
              // Set together with setEditing, so the name button already has the right ref when it
              // mounts. After a blur the ref is undefined, and focus stays where the teacher went.
              setByKey(byKey);
              setEditing(false);
            }}
          />
        ) : (
          <button
            ref={isByKey ? focus : undefined}
            type="button"
            data-tooltip="双击修改名称"
            onClick={() => selectSnapshot(id)}
            onDoubleClick={() => setEditing(true)}
            className="block max-w-full truncate text-left text-body text-ink"
          >
            {name}
          </button>
        )}
        <time dateTime={createdAt} className="block text-ink-3 text-note">
          {formatSnapshotTime(createdAt)}
        </time>
      </div>
      <div className="flex shrink-0">
        <IconButton size="icon-sm" label="修改快照名称" onClick={() => setEditing(true)}>
          <Pencil />
        </IconButton>
        <IconButton once size="icon-sm" label="删除快照" onClick={() => deleteSnapshot(id)}>
          <Trash2 />
        </IconButton>
      </div>
    </li>
  );
}

/**
 * Kept outside the component so that the ref is the same function on each render. A new function
 * each time would make React call it again and pull focus back to the button.
 */
const focus = (button: HTMLElement | null) => button?.focus();

/** Each letter counts at once, but not half a word of pinyin. */
function SnapshotName({
  name,
  onChange,
  onEnd,
}: {
  name: string;
  onChange: (name: string) => void;
  onEnd: (byKey: boolean) => void;
}) {
  // A copy of its own, because the field must show unfinished pinyin that has not gone to onChange
  // yet.
  const [text, setText] = useState(name);
  return (
    <TextInput
      autoFocus
      aria-label="编辑快照名称"
      value={text}
      onChange={(event) => {
        setText(event.target.value);
        // While a word is being composed only the local text changes. onCompositionEnd sends the
        // finished word.
        if (!(event.nativeEvent as InputEvent).isComposing) onChange(event.target.value);
      }}
      onCompositionEnd={(event) => onChange(event.currentTarget.value)}
      onBlur={() => {
        // Sends the text once more before the end is reported, so that nothing still held back is
        // lost.
        onChange(text);
        onEnd(false);
      }}
      onKeyDown={(event) => {
        // An Enter or Escape pressed during composition belongs to the input method and must not
        // end the editing.
        if (isComposing(event) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
        event.preventDefault();
        // Escape ends the editing too, but without this last send. It doesn't call back what
        // onChange has already passed on.
        if (event.key === 'Enter') onChange(text);
        onEnd(true);
      }}
    />
  );
}
