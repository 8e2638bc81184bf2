import { useState } from 'react';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import type { ClassTermComment } from '../../contract/term-comments.ts';
import type { TermSelection } from '../../contract.ts';
import {
  reduceTermCommentEditor,
  type TermCommentEditorAction,
  type TermCommentEditorState,
} from '../../model/term-comments-page.ts';

export interface CommentDraft {
  editor: TermCommentEditorState;
  /** The stored comment as it was when writing began. */
  begunFrom: ClassTermComment;
}

const keyOf = ({ academicYear, termName }: TermSelection, studentId: string) =>
  [academicYear, termName, studentId].join('\n');

export const isUnsaved = (draft: CommentDraft | undefined) =>
  draft !== undefined && draft.editor.kind !== 'idle' && draft.editor.body !== draft.begunFrom.body;

/**
 * What is being written, by student and term: an answer changes the text that it was sent for and no other, and a text
 * that could not be saved waits for the teacher to come back to it.
 */
export function useCommentDrafts() {
  const [drafts, setDrafts] = useState<Record<string, CommentDraft>>({});
  useUnsavedWork(Object.values(drafts).some(isUnsaved));

  return {
    draftOf: (term: TermSelection, studentId: string): CommentDraft | undefined => drafts[keyOf(term, studentId)],
    begin(term: TermSelection, comment: ClassTermComment) {
      const editor = reduceTermCommentEditor({ kind: 'idle' }, { type: 'START_EDIT', body: comment.body });
      setDrafts((former) => ({ ...former, [keyOf(term, comment.studentId)]: { editor, begunFrom: comment } }));
    },
    act(term: TermSelection, studentId: string, action: TermCommentEditorAction) {
      const key = keyOf(term, studentId);
      setDrafts((former) => {
        const draft = former[key];
        return draft
          ? { ...former, [key]: { ...draft, editor: reduceTermCommentEditor(draft.editor, action) } }
          : former;
      });
    },
  };
}

export type CommentDrafts = ReturnType<typeof useCommentDrafts>;
