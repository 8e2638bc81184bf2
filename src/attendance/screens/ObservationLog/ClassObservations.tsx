/*
 * Keeps a class's observation notes in the browser's own storage and shows them as an editor
 * beside a calendar and the list of the day. The store feeds the entries, while the note being
 * written is a separate draft that reaches the store only on saving. Opening a note, picking a day
 * and starting anew each ask before unsaved text is dropped, then replace the draft together with
 * its editor.
 */
import { Plus } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { useBrowserStore } from '#core/browser-store.ts';
import { Button } from '#core/kit/Button.tsx';
import { localDateString } from '#core/kit/calendar-days.ts';
import { DatePicker } from '#core/kit/DatePicker.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { isSameValue } from '#core/merge-changes.ts';
import { mayDrop, useUnsavedWork } from '#core/page/unsaved-work.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { parseCalendarDate } from '#core/time/school-dates.ts';
import { useToday } from '#core/time/use-today.ts';
import { toastError, toastSuccess, toastWarning } from '#core/toasts.tsx';
import { letGoOfCoursewareFile } from '#shell/personal/courseware/courseware-client.ts';
import {
  entriesOfDay,
  type ObservationEntry,
  observationStore,
  withEntry,
  withoutEntry,
} from '../../model/observation-log.ts';
import { BLANK_NOTE, type NoteDraft, ObservationEditor } from './ObservationEditor.tsx';
import { ObservationTimeline } from './ObservationTimeline.tsx';

const OWN_TIME_ZONE = new Intl.DateTimeFormat().resolvedOptions().timeZone;
const NOT_STORED =
  '浏览器存储空间不足，记录没有保存，正文仍保留在这里。请删除不需要的旧记录后再保存；不要清除浏览器数据，否则观察日志会全部丢失。';

const dayOf = (date: string): Date | undefined => {
  // Anything not shaped like 2024-03-05 selects no day. The parts are passed on one by one to get
  // local midnight; new Date("2024-03-05") would mean midnight UTC, which is still the 4th west of
  // Greenwich.
  if (!/^\d{4}-\d{2}-\d{2}$/.test(date)) return undefined;
  const { year, monthIndex, day } = parseCalendarDate(date);
  return new Date(year, monthIndex, day);
};

/**
 * Stored entries may lack a proper list; they count as having no attachments.
 */
const attachmentsOf = ({ attachments }: Pick<ObservationEntry, 'attachments'>) =>
  Array.isArray(attachments) ? attachments : [];

/**
 * Spaces at either end make no difference, since save() trims them anyway.
 */
const isSameNote = (note: NoteDraft, stored: Pick<ObservationEntry, 'title' | 'content' | 'attachments'>) =>
  note.title.trim() === stored.title.trim() &&
  note.content.trim() === stored.content.trim() &&
  isSameValue(note.attachments, attachmentsOf(stored));

/** The notes about one class, day by day. */
export function ClassObservations({
  owner,
  classId,
  chosenDate,
  onDateChange,
}: {
  owner: string;
  classId: string;
  /** By hand; it stays when the teacher turns to another class. */
  chosenDate: string | undefined;
  onDateChange: (date: string) => void;
}) {
  // The same store object is kept until owner or class changes, so a render does not set up a new
  // one.
  const store = useMemo(() => observationStore(owner, classId), [owner, classId]);
  const entries = useBrowserStore(store);
  const markedDays = useMemo(() => new Set(entries.map((entry) => entry.date)), [entries]);

  // A blank note belongs to today, also when the tab was left open overnight; a day chosen by hand stays, and so does
  // that of a note once it is begun.
  const today = useToday(OWN_TIME_ZONE);
  const [draft, setDraft] = useState<NoteDraft>(BLANK_NOTE);
  // The note's own day comes first, then the day picked by hand, then today. The first edit writes
  // the day shown into the draft, which pins it even past midnight.
  const date = draft.date ?? chosenDate ?? today;
  /** Every note begins with an editor of its own: what is still being uploaded must not land in another. */
  const [editor, setEditor] = useState({ number: 0, takesFocus: false });
  const page = useRef<HTMLDivElement>(null);
  // A note without a stored entry is compared with the blank one, so an untouched editor never
  // asks for confirmation.
  const isUnsaved = !isSameNote(draft, entries.find(({ id }) => id === draft.id) ?? BLANK_NOTE);
  useUnsavedWork(isUnsaved);

  function show(note: NoteDraft, takesFocus = false) {
    // The number is the editor's key: a new one makes React discard the old editor with all its
    // state and mount a fresh one.
    setEditor({ number: editor.number + 1, takesFocus });
    setDraft(note);
  }

  function open(entry: ObservationEntry) {
    if (!mayDrop(isUnsaved)) return;
    const { id, title, content, date: day } = entry;
    // The day is also handed to the parent, so it remains selected once this note is closed.
    onDateChange(day);
    show({ id, title, content, attachments: attachmentsOf(entry), date: day });
    // On phones the editor lies far above the list.
    if (page.current && page.current.getBoundingClientRect().top < 0) page.current.scrollIntoView();
  }

  function save() {
    const now = new Date().toISOString();
    // A first save gets a new id; later saves reuse it and so replace the same entry.
    const id = draft.id ?? randomUuidV4();
    const written = { title: draft.title.trim(), content: draft.content.trim(), attachments: draft.attachments };
    const isStored = store.change((stored) => {
      // The lookup uses the list the store passes in. An existing entry keeps its date and
      // createdAt; without one, both are set now.
      const before = stored.find((entry) => entry.id === id) ?? { id, date, createdAt: now };
      return withEntry(stored, { ...before, ...written, updatedAt: now });
    });
    // The draft is left untouched on failure, so no text is lost.
    if (!isStored) return toastWarning(NOT_STORED, { id: 'not-stored', duration: 12_000 }); // it takes that long to read
    // Set directly and not through show(), so the editor stays mounted while the teacher goes on
    // writing. With the id in place the next save is an update, and the trimmed text now equals
    // the stored one.
    setDraft({ id, ...written, date });
    // draft is still that of this render, so a first save has no id here and gets the wording for
    // a new note.
    return toastSuccess(draft.id ? '观察记录已更新' : '观察记录已保存');
  }

  function remove() {
    const { id } = draft;
    // A note that was never saved has no entry to delete.
    if (!id) return;
    if (!store.change((stored) => withoutEntry(stored, id))) {
      toastError('浏览器未能保存更改，记录没有删除。');
      return;
    }
    // Comes after the entry is gone: had the deletion failed, the note would still need its files.
    for (const { id } of draft.attachments) letGoOfCoursewareFile(id);
    show(BLANK_NOTE);
    toastSuccess('观察记录已删除');
  }

  return (
    <div ref={page} className="flex scroll-mt-(--top-bar) flex-col gap-4 max-md:gap-2 xl:flex-row xl:items-start">
      <ObservationEditor
        key={editor.number}
        takesFocus={editor.takesFocus}
        date={date}
        draft={draft}
        onChange={(patch) => setDraft({ ...draft, ...patch, date })}
        onSave={save}
        onDelete={remove}
      />
      <div className="flex shrink-0 flex-col gap-4 max-md:gap-2 xl:w-80">
        <Sheet>
          <SheetHead title="日志日历" />
          <SheetPart className="flex justify-center">
            <DatePicker
              key={today}
              selected={dayOf(date)}
              onSelect={(day) => {
                // Asked before anything changes, so a refusal leaves both day and note as they
                // were.
                if (!mayDrop(isUnsaved)) return;
                onDateChange(localDateString(day));
                show(BLANK_NOTE);
              }}
              isMarked={(day) => markedDays.has(localDateString(day))}
              markName="有记录"
            />
          </SheetPart>
        </Sheet>
        <ObservationTimeline entries={entriesOfDay(entries, date)} openId={draft.id} onOpen={open} />
        <Button
          variant="secondary"
          onClick={() => mayDrop(isUnsaved) && show(BLANK_NOTE, true)}
          className="max-md:mx-4"
        >
          <Plus />
          新建当天记录
        </Button>
      </div>
    </div>
  );
}
