/*
 * Keeps what the directory screen shows and changes: a search text and a department choose the
 * entries that are read, and a dialog creates one entry or edits it. Text and department have to
 * rest before they enter the load key, so the list follows them with a short delay. Saving,
 * archiving and detaching share one path that sends the request, reads the entries again and only
 * then reports success, and with it they share one busy flag and one message. The dialog has to be
 * begun through `open`, which sets its entry, drops earlier edits and lays a new base under the
 * form.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { useEdits } from '#core/use-edits.ts';
import {
  addDirectoryEntryUnit,
  archiveDirectoryEntry,
  createDirectoryEntry,
  detachDirectoryMembership,
  getDirectoryContext,
  listDirectoryEntries,
  listDirectoryUnits,
  updateDirectoryEntry,
} from '../../client/directory.ts';
import type { DirectoryEntry, DirectoryUnitMembership } from '../../contract/directory.ts';
import { SHORTEST_REASON } from '../../contract/units.ts';
import { draftOf, fieldsOf, newEntryDraft } from '../../model/directory-draft.ts';
import { flattenUnitTree } from '../../model/unit-tree.ts';

const PAUSE_MS = 220;

/** `value` once it has rested for a moment. */
function useRested<Value>(value: Value): Value {
  const [rested, setRested] = useState(value);
  // Each change clears the timer of the one before: "a" and then "ab" within 220 ms end in a
  // single update, to "ab".
  useEffect(() => {
    const timer = setTimeout(() => setRested(value), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [value]);
  return rested;
}

async function readFrame(signal: AbortSignal) {
  const [context, units] = await Promise.all([getDirectoryContext(signal), listDirectoryUnits(signal)]);
  return { context, tree: flattenUnitTree(units) };
}

/** Who works at the school, by department and by what is searched for, and what can be changed of it. */
export function useDirectory(initialQuery: string) {
  const [query, setQuery] = useState(initialQuery);
  const [unitId, setUnitId] = useState('');
  const frame = useLoad(['directory-frame'], readFrame);
  const askedQuery = useRested(query);
  const askedUnitId = useRested(unitId);
  const entries = useLoad(['directory-entries', askedQuery, askedUnitId], (signal) =>
    listDirectoryEntries({ query: askedQuery, unitId: askedUnitId, signal }),
  );
  // True from a keystroke until the pause is over. The entries at hand then still answer the
  // former question, so this counts as loading too.
  const isWaiting = query !== askedQuery || unitId !== askedUnitId;

  const [edited, setEdited] = useState<DirectoryEntry | null>(null);
  const [isOpen, setOpen] = useState(false);
  const [begunFrom, setBegunFrom] = useState(() => newEntryDraft(''));
  const edits = useEdits(begunFrom);
  const draft = edits.form;
  const { isSaving: isBusy, message, setMessage, save: attempt } = useSaving({ readAgain: showNewest });

  // When `steps` throws, neither the reading nor the message `done` is reached, and `failed` is
  // the text handed over for that case.
  const write = (steps: () => Promise<unknown>, done: string, failed: string) =>
    attempt(async () => {
      await steps();
      await entries.refetch();
      setMessage(done);
    }, failed);

  /** What somebody else has saved meanwhile, also below what is being changed in the dialog. */
  async function showNewest(): Promise<boolean> {
    // With a new person in the dialog `edited` is null, nothing is found, and only the list is
    // renewed.
    const { data, isSuccess } = await entries.refetch();
    const newest = data?.find(({ id }) => id === edited?.id);
    if (newest) {
      setEdited(newest);
      setBegunFrom(draftOf(newest));
    }
    return isSuccess;
  }

  async function save() {
    const fields = fieldsOf(draft);
    if (!fields.displayName || fields.reason.length < SHORTEST_REASON) return setMessage('请填写姓名和变更原因。');
    const store = async () => {
      // `edited` keeps the value of this render even after `setEdited`, so the reason and the
      // final message still tell a new person from a changed one.
      const stored = await (edited ? updateDirectoryEntry(edited, fields) : createDirectoryEntry(fields));
      setEdited(stored); // what is pressed again after a failure below concerns the stored one
      // A department the stored entry already has is not added twice: with 'u2' chosen, units
      // ['u1'] lead to a request and ['u2'] to none. No department chosen means no request either.
      if (draft.unitId && !stored.units.some(({ organizationUnitId }) => organizationUnitId === draft.unitId)) {
        void entries.refetch(); // the person is stored, whatever becomes of the department
        await addDirectoryEntryUnit(stored.id, {
          organizationUnitId: draft.unitId,
          isPrimary: true,
          sortOrder: 0,
          reason: edited ? '调整通讯录成员主部门' : '设置通讯录成员主部门',
        });
      }
      // Reached only when both requests went through, so a failure leaves the dialog open with its
      // contents.
      setOpen(false);
    };
    await write(store, edited ? '成员资料已更新。' : '成员已加入通讯录。', '成员资料保存失败');
  }

  // Null begins a new person, whose draft is given the department the list is narrowed to.
  function open(entry: DirectoryEntry | null) {
    setEdited(entry);
    edits.forget();
    setBegunFrom(entry ? draftOf(entry) : newEntryDraft(unitId));
    setOpen(true);
  }

  // An old error disappears while its load is being tried again.
  const errorOf = (load: { isError: boolean; isFetching: boolean; error: unknown }, fallback: string) =>
    load.isError && !load.isFetching ? messageOf(load.error, fallback) : '';

  return {
    query,
    setQuery,
    unitId,
    setUnitId,
    context: frame.data?.context ?? { canManage: false, canReadSensitive: false },
    tree: frame.data?.tree ?? [],
    isFrameRead: frame.isSuccess,
    entries: entries.isError ? [] : (entries.data ?? []),
    // Read again after a write, the list stays: who works through it keeps her place.
    isLoading: (entries.isFetching && !isBusy) || isWaiting,
    isReading: frame.isFetching || entries.isFetching,
    error: errorOf(frame, '学校通讯录暂时不可用') || errorOf(entries, '无法读取通讯录成员'),
    message,
    isBusy,
    readAgain: () => Promise.all([frame.refetch(), entries.refetch()]),
    isOpen,
    draft,
    isEditing: edited !== null,
    open,
    change: edits.change,
    unseen: edits.unseen,
    close: () => setOpen(false),
    save,
    archive: (entry: DirectoryEntry) =>
      write(() => archiveDirectoryEntry(entry, '学校管理员归档通讯录成员'), '成员已归档。', '归档失败'),
    detach: (membership: DirectoryUnitMembership) =>
      write(
        () => detachDirectoryMembership(membership, '学校管理员调整通讯录部门归属'),
        '部门归属已移除。',
        '部门归属调整失败',
      ),
  };
}

export type Directory = ReturnType<typeof useDirectory>;
