/*
 * Reads the recent homework of a class into the query cache and lets presses on the dots change
 * that same cache entry. The dots are thus drawn from one place, whether a reading or a press came
 * last. The message and the mark of the dot being saved are kept beside it as state. In the guest
 * preview nothing is read and no press is offered.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useDeferredValue, useMemo, useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { type RecentHomework, readRecentHomework } from '../../../client/recent-homework.ts';
import { answerHomeworkPresses } from './homework-presses.ts';

/**
 * One shared object, so that `data` keeps its identity while nothing has been read and the memo
 * below holds.
 */
const NONE: RecentHomework = { tasks: [], byStudentId: new Map() };

/** The class's last five homeworks, and what a press on a dot does. */
export function useRecentHomework(classId: string) {
  const queryClient = useQueryClient();
  const queryKey = ['roster', classId, 'homework'];
  const isKept = !isGuestPreview();
  const [message, setMessage] = useState('');
  const read = (signal: AbortSignal) => {
    setMessage(''); // it was about what is replaced now
    return readRecentHomework(classId, signal);
  };
  // False in the first render and true in the deferred one after it, which holds the reading back
  // until then.
  const hasRows = useDeferredValue(true, false); // the students come first
  const load = useLoad(queryKey, read, isKept && hasRows);
  const [workingKey, setWorkingKey] = useState('');
  // Made once per mount: the handler remembers presses and versions between calls, and a new one
  // at each render would forget them.
  const [press] = useState(() =>
    answerHomeworkPresses({
      // With nothing in the cache the update gives undefined, and `setQueryData` then leaves the
      // cache alone.
      change: (update) => queryClient.setQueryData<RecentHomework>(queryKey, (shown) => shown && update(shown)),
      tell: setMessage,
      setWorkingKey,
    }),
  );
  const { data = NONE } = load;
  // A query that is switched off stays pending, so without `isKept` the preview would load
  // forever.
  const isLoading = isKept && load.isPending;
  // Only a failed first reading counts. If a later one fails, the dots already read stay, without
  // this error.
  const error = load.isLoadingError ? messageOf(load.error, '近5次作业暂时无法读取') : '';
  return useMemo(
    () => ({ ...data, isLoading, error, message, workingKey, press: isKept ? press : undefined }),
    [data, isLoading, error, message, workingKey, isKept, press],
  );
}

export type HomeworkOfClass = ReturnType<typeof useRecentHomework>;
