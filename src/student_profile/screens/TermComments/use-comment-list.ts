import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { listTermComments } from '../../client/term-comments.ts';
import type { ClassTermComment } from '../../contract/term-comments.ts';
import type { TermSelection } from '../../contract.ts';
import {
  isCurrentTermCommentRequest,
  nextTermCommentRequest,
  normalizeTermSelection,
  type TermCommentRequestToken,
} from '../../model/term-comments-page.ts';

export type WrittenComment = Pick<ClassTermComment, 'studentId'> & Partial<ClassTermComment>;

interface CommentList {
  /** Whose comments these are: the term that was loaded, whatever is typed by now. */
  of: TermCommentRequestToken | null;
  rows: ClassTermComment[] | null;
  error: unknown;
}

export const isSameTerm = (a: TermSelection | null, b: TermSelection | null) =>
  a !== null && b !== null && a.academicYear === b.academicYear && a.termName === b.termName;

/** The comments of a class. Typing another term changes nothing until it is loaded. */
export function useCommentList(classId: string, typed: TermSelection) {
  const newest = useRef<TermCommentRequestToken | null>(null);
  const [list, setList] = useState<CommentList>({ of: null, rows: null, error: null });
  const typedNow = useRef(typed);
  useEffect(() => {
    typedNow.current = typed;
  }, [typed]);

  /** False when the comments could not be read. Rows of the same term stay meanwhile. */
  async function load(): Promise<boolean> {
    // After a slow write the teacher may have gone on to another term.
    const term = normalizeTermSelection(typedNow.current);
    if (!term) return true;
    const request = nextTermCommentRequest(newest.current, classId, term);
    newest.current = request;
    const isCurrent = () => isCurrentTermCommentRequest(request, newest.current);
    setList(({ of, rows }) => ({ of: request, rows: isSameTerm(of, request) ? rows : null, error: null }));
    try {
      const rows = await listTermComments(classId, term.academicYear, term.termName);
      if (isCurrent()) setList({ of: request, rows, error: null });
      return true;
    } catch (error) {
      if (isCurrent()) setList((former) => ({ ...former, error }));
      return false;
    }
  }

  /** Shows what the service has just stored; the comments are read again behind it. */
  function put(term: TermSelection, written: WrittenComment) {
    const withWritten = (row: ClassTermComment) => (row.studentId === written.studentId ? { ...row, ...written } : row);
    setList((list) => (isSameTerm(list.of, term) ? { ...list, rows: list.rows?.map(withWritten) ?? null } : list));
  }

  const begin = useEffectEvent(load);
  useEffect(() => {
    void begin();
  }, []);

  return { ...list, load, put };
}
