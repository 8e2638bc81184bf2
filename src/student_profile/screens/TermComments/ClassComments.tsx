/*
 * Lets a teacher write the term comments of one class: a form for the term, the list of students,
 * and the editor with its material for the one selected. Two terms run side by side, the typed one
 * and the loaded one to which the rows belong, and drafts are filed under the loaded one. Choosing
 * another student or loading another term first goes through putAway, which asks before a text is
 * lost. After a write the stored comment is put into the list, and then the list is read again.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Field } from '#core/kit/Field.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import type { TermSelection } from '../../contract.ts';
import { normalizeTermSelection, type TermCommentEditorState } from '../../model/term-comments-page.ts';
import { CommentEditor } from './CommentEditor.tsx';
import { COMMENT_MATERIAL, CommentMaterial } from './CommentMaterial.tsx';
import { CommentProgress } from './CommentProgress.tsx';
import { isUnsaved, useCommentDrafts } from './use-comment-drafts.ts';
import { isSameTerm, useCommentList, type WrittenComment } from './use-comment-list.ts';

interface ClassCommentsProps {
  classId: string;
  /** As typed. */
  term: TermSelection;
  /** By her or by a link: else it is the present one. */
  isNamed: boolean;
  onTermChange: (term: TermSelection) => void;
  mayWrite: boolean;
}

/**
 * Null when nothing is being written or a save is running, which blocks inserting material. An
 * empty text is still a changeable body, so compare with null and don't test for truth.
 */
const changeableBody = (editor: TermCommentEditorState | undefined) =>
  editor && editor.kind !== 'idle' && editor.kind !== 'saving' ? editor.body : null;

export function ClassComments({ classId, term, isNamed, onTermChange, mayWrite }: ClassCommentsProps) {
  // The loaded term falls behind the typed one while the teacher edits the fields. Rows are null
  // until a list has been read; an empty array means a class without students.
  const { of: loaded, rows, error, load, put } = useCommentList(classId, term);
  const drafts = useCommentDrafts();
  const queries = useQueryClient();
  // Only the setter is needed. It replaces the current history entry, so loading terms adds none,
  // and it carries the other parameters over.
  const [, setQuery] = useSearchParams();
  const [selectedId, setSelectedId] = useState('');
  const [notice, setNotice] = useState('');
  // Looked up by the loaded term, so that typing in the term fields doesn't part a text from the
  // term it was begun in.
  const draft = loaded ? drafts.draftOf(loaded, selectedId) : undefined;
  // Who has left the class meanwhile stays as long as there is a text to be saved elsewhere.
  const selected =
    rows?.find(({ studentId }) => studentId === selectedId) ?? (isUnsaved(draft) ? draft?.begunFrom : undefined);

  /** Puts away what is written for the student on show; false when the teacher would rather keep it. */
  function putAway(): boolean {
    // What is being saved goes on, and waits here if it fails.
    if (!loaded || !draft || draft.editor.kind === 'saving') return true;
    // The name comes from the comment as it was when writing began, which is there even if the
    // student has left the list.
    const question = `${draft.begunFrom.fullName}的评语还没有保存，已写的文字将丢失。是否继续？`;
    if (isUnsaved(draft) && !window.confirm(question)) return false;
    // Reached without a question when the editor was opened but holds nothing unsaved.
    drafts.act(loaded, selectedId, { type: 'CANCEL' });
    return true;
  }

  // Picking the student already on show does nothing, so the open text isn't put at risk. The
  // editor's back button comes through here too, with an id that belongs to nobody, and is asked
  // the same question.
  function select(studentId: string) {
    if (studentId !== selectedId && putAway()) setSelectedId(studentId);
  }

  function loadTyped() {
    // The retry button calls this as well and isn't disabled for an unusable term as the submit
    // button is, so the check is needed here.
    const next = normalizeTermSelection(term);
    // Loading the same term again keeps the draft. Only a different term makes the teacher decide
    // about the text first.
    if (!next || (!isSameTerm(next, loaded) && !putAway())) return;
    // The newest stored text is shown beside hers: now she may save.
    if (loaded && draft?.editor.kind === 'conflict') {
      // The body is sent back unchanged; the point is to leave the conflict state, in which the
      // editor's save refuses to run until a newer version is shown.
      drafts.act(loaded, selectedId, { type: 'CHANGE', body: draft.editor.body });
    }
    void load();
    // A reload leads to the same term.
    if (isNamed) setQuery((query) => ({ ...Object.fromEntries(query), ...next }), { replace: true });
  }

  // The parameter hides the typed term on purpose of use here: it is the term that was written to,
  // which needn't be the loaded one.
  async function loadWritten(term: TermSelection, written: WrittenComment) {
    // Handed over before the reread, because that may fail. The notice then tells that the write
    // itself went through.
    put(term, written);
    setNotice('');
    // The key is only the first part of the material's keys, so it matches what was read for every
    // student and term. The material shows the comment's status and would otherwise be out of
    // date.
    void queries.invalidateQueries({ queryKey: [COMMENT_MATERIAL] });
    if (!(await load())) setNotice('写入已完成，页面尚未同步，请刷新后查看最新状态。');
  }

  const failure = error ? describeServiceError(error, '评语列表加载失败，请稍后重试') : null;
  // A failure with rows at hand is shown in compact form above them, so the list and an open text
  // stay in place. The editor is keyed by student: its dialogs and focus memory start anew with
  // each one, while the drafts live on up here.
  return (
    <>
      <form
        className="flex flex-wrap items-end gap-3 max-md:px-4"
        onSubmit={(event) => {
          // Without this the browser would send the form itself and load the page anew.
          event.preventDefault();
          loadTyped();
        }}
      >
        <Field label="学年" className="w-36 max-sm:flex-1">
          <TextInput
            maxLength={30}
            value={term.academicYear}
            onChange={(event) => onTermChange({ ...term, academicYear: event.target.value })}
          />
        </Field>
        <Field label="学期" className="w-36 max-sm:flex-1">
          <TextInput
            maxLength={100}
            value={term.termName}
            onChange={(event) => onTermChange({ ...term, termName: event.target.value })}
          />
        </Field>
        <Button type="submit" variant="secondary" disabled={!normalizeTermSelection(term)}>
          加载
        </Button>
      </form>
      <p role="status" className="text-small text-warn empty:hidden max-md:px-4">
        {notice}
      </p>
      {failure && (
        <StatusPanel
          {...failure}
          compact={rows !== null}
          action={
            isGuestPreview() ? (
              <Button onClick={requestGuestLogin}>登录并继续</Button>
            ) : (
              <Button variant="secondary" size={rows ? 'sm' : 'md'} onClick={loadTyped}>
                重试
              </Button>
            )
          }
        />
      )}
      {!rows && !failure && (
        <Sheet className="px-5 py-2">
          <ListSkeleton />
        </Sheet>
      )}
      {rows?.length === 0 && (
        <StatusPanel title="该班级暂无在册学生" description="请先在名册中添加学生，再撰写期末评语。" />
      )}
      {loaded && rows && rows.length > 0 && (
        <div className="grid items-start gap-4 md:grid-cols-[16rem_minmax(0,1fr)]">
          {/* On phones one of the two is shown. */}
          <CommentProgress
            className={classNames(selected && 'max-md:hidden')}
            comments={rows}
            selectedId={selectedId}
            isWaiting={({ studentId }) => studentId !== selectedId && isUnsaved(drafts.draftOf(loaded, studentId))}
            onSelect={select}
          />
          <section
            aria-label="评语编辑"
            className={classNames('min-w-0 md:sticky md:top-[calc(var(--top-bar)+1rem)]', !selected && 'max-md:hidden')}
          >
            {selected ? (
              <Sheet className="grid items-start xl:grid-cols-[minmax(0,1fr)_20rem]">
                <CommentEditor
                  key={selected.studentId}
                  classId={classId}
                  comment={selected}
                  typedTerm={term}
                  loadedTerm={loaded}
                  drafts={drafts}
                  mayWrite={mayWrite}
                  onWritten={loadWritten}
                  onNotice={setNotice}
                  onStale={load}
                  onBack={() => select('')}
                />
                <CommentMaterial
                  studentId={selected.studentId}
                  hasLeft={selected.hasLeft}
                  typedTerm={term}
                  body={changeableBody(draft?.editor)}
                  onInsert={(body) => drafts.act(loaded, selected.studentId, { type: 'CHANGE', body })}
                />
              </Sheet>
            ) : (
              <StatusPanel
                compact
                title="选择一名学生开始撰写"
                description="左侧列表选择学生后，这里会显示评语编辑器与素材参考。"
              />
            )}
          </section>
        </div>
      )}
    </>
  );
}
