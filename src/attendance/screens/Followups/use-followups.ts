import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { useLoad } from '#core/request/load.tsx';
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
  const [isBusy, setBusy] = useState(false);
  const [message, say] = useState<Message | null>(null);

  /** The lists and the events of the one that is shown. */
  const reload = () => void queries.invalidateQueries({ queryKey: ofClass });

  async function write(send: () => Promise<StudentFollowup>, { done, toast, failure }: WriteWords) {
    if (isBusy) return undefined;
    if (isGuestPreview()) return requestGuestLogin();
    setBusy(true);
    say(null);
    try {
      const saved = await send();
      // It shows at once; whatever others did comes with the reload.
      queries.setQueryData<StudentFollowup[]>(list, (items = []) => [
        saved,
        ...items.filter(({ id }) => id !== saved.id),
      ]);
      say({ isError: false, text: done });
      toastSuccess(toast);
      reload();
      return saved;
    } catch (error) {
      const { status, code, description, title } = describeServiceError(error, failure);
      const isStale = status === 409 && code === 'VERSION_CONFLICT';
      say({
        isError: true,
        text: isStale ? '该事项已被更新，列表已刷新，请基于最新状态重试。' : description || title,
      });
      if (isStale) reload();
      return undefined;
    } finally {
      setBusy(false);
    }
  }

  return { classId, load, isBusy, message, say, write };
}

export type Followups = ReturnType<typeof useFollowups>;
