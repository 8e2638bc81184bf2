import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { isVersionConflictError, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { listClassFollowups } from '../../client/followups.ts';
import type { StudentFollowup } from '../../contract/followups.ts';

export interface Message {
  isError: boolean;
  text: string;
}

/** What a write says: on the page when it is done, in a toast, and when it failed without a reason. */
interface WriteWords {
  done: string;
  toast: string;
  failure: string;
}

const wordsFor = (error: unknown, failure: string) =>
  isVersionConflictError(error) ? '该事项已被更新，列表已刷新，请基于最新状态重试。' : messageOf(error, failure);

/** The follow-ups of a class, open and done, and the one way in which the page changes them. */
export function useFollowups(classId: string | undefined) {
  const queries = useQueryClient();
  const ofClass = ['followups', classId];
  const list = [...ofClass, 'list'];
  const load = useLoad(
    list,
    async (signal) => {
      const read = (status: StudentFollowup['status']) => listClassFollowups(classId ?? '', status, signal);
      return (await Promise.all([read('IN_PROGRESS'), read('DONE')])).flat();
    },
    classId !== undefined,
  );
  const { isSaving: isBusy, message: problem, setMessage: setProblem, save } = useSaving({ wordsFor });
  const [done, setDone] = useState('');

  /** The lists and the events of the one that is shown. */
  const reload = () => void queries.invalidateQueries({ queryKey: ofClass });

  /** Says what has to be filled in; without a text the page says nothing any more. */
  function complain(text = '') {
    setDone('');
    setProblem(text);
  }

  /** The follow-up as it is then; nothing when it was refused. */
  async function write(send: () => Promise<StudentFollowup>, words: WriteWords) {
    if (isGuestPreview()) return requestGuestLogin();
    let saved: StudentFollowup | undefined;
    await save(async () => {
      setDone('');
      const written = await send().catch((error) => {
        if (isVersionConflictError(error)) reload();
        throw error;
      });
      // It shows at once; whatever others did comes with the reload.
      queries.setQueryData<StudentFollowup[]>(list, (items = []) => [
        written,
        ...items.filter(({ id }) => id !== written.id),
      ]);
      setDone(words.done);
      toastSuccess(words.toast);
      reload();
      saved = written;
    }, words.failure);
    return saved;
  }

  const text = problem || done;
  const message: Message | null = text ? { isError: problem !== '', text } : null;
  return { classId, load, isBusy, message, complain, write };
}

export type Followups = ReturnType<typeof useFollowups>;
