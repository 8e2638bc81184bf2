import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { getClassCollaborationContext } from '../../../client/teacher-collaboration.ts';
import type { ClassCollaborationContext, InvitationLink } from '../../../contract/collaboration.ts';
import { schoolFoundationKey } from '../../../parts/use-school-foundation.ts';

/** A class as the parts of the page work with it. */
export interface Collaboration {
  classId: string;
  context: ClassCollaborationContext;
  isSaving: boolean;
  /** Is read again: what is saved before it has come would meet an older version. */
  isReading: boolean;
  /** Says in the page's line what is wrong. */
  refuse(message: string): void;
  /** Runs a write; when it has worked, `done` is said, or what that makes of the answer, and the class read again. */
  write<Answer>(
    steps: () => Promise<Answer>,
    texts: { done: string | ((answer: Answer) => string); failed: string },
  ): Promise<void>;
  /** The same for a link, which is then shown. */
  makeLink(steps: () => Promise<InvitationLink>, texts: { done: string; failed: string }): Promise<void>;
  readAgain(): void;
}

export function useCollaboration(classId: string, startNotice: string) {
  const load = useLoad(
    ['class-collaboration', classId],
    (signal) => getClassCollaborationContext(classId, signal),
    classId !== '',
  );
  const queries = useQueryClient();
  const { isSaving, message, setMessage, save } = useSaving();
  const [notice, setNotice] = useState(startNotice);
  /** By class: a link lets its receiver into that one alone. */
  const [links, setLinks] = useState<Record<string, InvitationLink>>({});

  const readAgain = () => void load.refetch();
  const write: Collaboration['write'] = async (steps, { done, failed }) => {
    await save(async () => {
      const answer = await steps();
      setNotice(typeof done === 'string' ? done : done(answer));
      readAgain();
      // The other view of the page shows the same people by what the school has on record.
      void queries.invalidateQueries({ queryKey: schoolFoundationKey });
    }, failed);
  };
  const makeLink: Collaboration['makeLink'] = (steps, texts) =>
    write(async () => {
      const link = await steps();
      setLinks((kept) => ({ ...kept, [classId]: link }));
    }, texts);

  const context = load.isError ? undefined : load.data;
  const link = links[classId];
  const isUsed = context?.invitations.some(({ id, status }) => id === link?.id && status !== 'PENDING');
  const isReading = load.isFetching;
  return {
    collaboration: context && { classId, context, isSaving, isReading, refuse: setMessage, write, makeLink, readAgain },
    link: link && !isUsed ? link : undefined,
    isReading,
    error: message || (load.isError && !isReading ? messageOf(load.error, '班级协作暂时无法读取') : ''),
    notice,
    clearError: () => setMessage(''),
    refresh() {
      setNotice('');
      setMessage('');
      if (classId) readAgain();
    },
  };
}
