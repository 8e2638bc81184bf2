/*
 * Holds what a teacher is typing or choosing for the follow-up on show, and sends it as a note, a
 * change of status or a new set of students. A single draft serves both forms and is tied to the
 * id of its follow-up. Requests carry the version that was read, and a form closes only when its
 * write succeeded.
 */
import { useState } from 'react';
import { mayDrop, useUnsavedWork } from '#core/page/unsaved-work.ts';
import { useEdits } from '#core/use-edits.ts';
import { addFollowupNote, transitionFollowup, updateFollowupStudents } from '../../client/followups.ts';
import { LONGEST_FOLLOWUP_TEXT, type StudentFollowup } from '../../contract/followups.ts';
import { transitionOf } from '../../model/followups.ts';
import { toggled } from './StudentToggles.tsx';
import type { Followups } from './use-followups.ts';

interface Draft {
  /** The follow-up that it is written for: it never lands in another one. */
  of: string | undefined;
  /** A note on how it goes, or the words with which it is completed or reopened. */
  form: 'note' | 'move' | null;
  text: string;
  dueDate: string;
  /** Whom it is about is being changed. */
  isChoosing: boolean;
}

/**
 * Expects trimmed text; both ends are allowed.
 */
const isWithinLimits = (text: string) => text.length >= 1 && text.length <= LONGEST_FOLLOWUP_TEXT;

/** What a teacher may do with the follow-up that is shown. */
export function useFollowupChanges(item: StudentFollowup | undefined, { complain, write }: Followups) {
  const blank: Draft = { of: item?.id, form: null, text: '', dueDate: '', isChoosing: false };
  const [kept, keep] = useState(blank);
  // With a draft of "a" kept and "b" on show, the form is blank. The text for "a" is still held
  // and returns with it, unless a change to "b" overwrites it first.
  const draft = kept.of === item?.id ? kept : blank;
  const change = (patch: Partial<Draft>) => keep({ ...draft, ...patch });
  // Looks at the kept text, not the shown one, so words waiting for another follow-up are guarded
  // too.
  const isTyped = kept.text.trim() !== '';
  useUnsavedWork(isTyped);
  const text = draft.text.trim();
  const edits = useEdits({ studentIds: item?.studentIds ?? [] });
  const { studentIds } = edits.form;

  /** Null closes it. */
  function openForm(form: Draft['form']) {
    // Opening a form clears the text, so it asks first. Closing does not ask; the successful saves
    // close this way.
    if (form === null || mayDrop(isTyped)) change({ form, text: '', dueDate: '' });
  }

  function chooseStudents(isChoosing: boolean) {
    // Within the same follow-up the text survives this change. Only words kept for another one
    // would be overwritten, and then kept and draft differ.
    if (!mayDrop(isTyped && kept !== draft)) return;
    edits.forget();
    change({ isChoosing });
  }

  async function saveNote() {
    if (!item) return;
    if (!isWithinLimits(text)) return complain(`补记内容应为 1 至 ${LONGEST_FOLLOWUP_TEXT} 字。`);
    const words = { done: '进展已追加，历史事件不受影响。', toast: '保存成功', failure: '记录进展失败，请稍后重试。' };
    if (await write(() => addFollowupNote(item.id, item.version, text), words)) openForm(null);
  }

  /** True once the follow-up is done, or open again. */
  async function move(): Promise<boolean> {
    if (!item) return false;
    const { targetStatus, label, summaryName } = transitionOf(item);
    if (!isWithinLimits(text)) {
      complain(`${summaryName}为必填项。`);
      return false;
    }
    // Completing sends the text as summary, with no reason and no date. Reopening sends it as
    // reopenReason, with the chosen date or null.
    const isDone = targetStatus === 'DONE';
    const body = {
      expectedVersion: item.version,
      targetStatus,
      summary: isDone ? text : null,
      reopenReason: isDone ? null : text,
      dueDate: isDone ? null : draft.dueDate || null,
    };
    const done = `已${label}。`;
    const words = { done, toast: done, failure: '状态更新失败，请稍后重试。' };
    const moved = await write(() => transitionFollowup(item.id, body), words);
    if (moved) openForm(null);
    return moved !== undefined;
  }

  async function saveStudents() {
    if (!item || studentIds.length === 0) return;
    const body = { expectedVersion: item.version, studentIds };
    const words = {
      done: '关联学生已更新；历史只保留追加审计。',
      toast: '保存成功',
      failure: '更新关联学生失败，请稍后重试。',
    };
    if (await write(() => updateFollowupStudents(item.id, body), words)) chooseStudents(false);
  }

  return {
    draft,
    change,
    openForm,
    saveNote,
    move,
    studentIds,
    chooseStudents,
    toggleStudent: (id: string) => edits.change({ studentIds: toggled(studentIds, id) }),
    saveStudents,
  };
}

export type FollowupChanges = ReturnType<typeof useFollowupChanges>;
