/*
 * Lists the students of a class with the state of each comment, under a header with the counts.
 * The selection belongs to the parent: a click reports an id, and the new selectedId comes back as
 * a prop. For the keyboard the list is a single Tab stop, within which moveFocus walks from row to
 * row. When the selection is cleared, the focus returns to the student who was last on show.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { arrowTarget } from '#core/kit/arrow-keys.ts';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import type { ClassTermComment } from '../../contract/term-comments.ts';
import { summarizeTermCommentProgress } from '../../model/term-comments-page.ts';
import { CommentBadge } from './CommentBadge.tsx';

interface CommentProgressProps {
  /**
   * Includes students who have left the class; the header counts them apart.
   */
  comments: ClassTermComment[];
  selectedId: string;
  /** Written for a student who is not on show, and not saved. */
  isWaiting: (comment: ClassTermComment) => boolean;
  onSelect: (studentId: string) => void;
  className?: string;
}

/**
 * Listens on the list, so currentTarget is the list and target is the button that has the focus.
 */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const buttons = [...event.currentTarget.querySelectorAll('button')];
  const next = arrowTarget(event.key, buttons.indexOf(event.target as HTMLButtonElement), buttons.length);
  // Keys that lead nowhere keep their usual effect, so Enter and Space still press the button.
  if (next === null) return;
  // Keeps the list from scrolling by itself on the same key press.
  event.preventDefault();
  // Moves only the focus. Selecting takes a press of the button, so walking past students raises
  // no question about an unsaved text.
  buttons[next]?.focus();
}

/** Every student of the class and how far the comment has come. */
export function CommentProgress({ comments, selectedId, isWaiting, onSelect, className }: CommentProgressProps) {
  const { total, drafted, published, missing } = summarizeTermCommentProgress(comments);
  // The total leaves out those who have left: 32 comments with a total of 30 make 2.
  const leftCount = comments.length - total;
  // False when nobody is selected, and also when the selected student is no longer in the list.
  // The first row is then the Tab stop, as otherwise the keyboard couldn't get into the list.
  const isAnySelected = comments.some(({ studentId }) => studentId === selectedId);

  // On phones the list comes back where it was left.
  const list = useRef<HTMLUListElement>(null);
  // A ref, because remembering the student needs no new render.
  const lastId = useRef('');
  // Runs after the class names have been updated, so on phones the list is visible again by then
  // and can take the focus.
  useEffect(() => {
    if (selectedId) lastId.current = selectedId;
    else list.current?.querySelector<HTMLElement>(`[data-student-id="${lastId.current}"]`)?.focus();
  }, [selectedId]);

  return (
    <Sheet
      aria-label="学生评语进度"
      className={classNames(
        'flex flex-col md:sticky md:top-[calc(var(--top-bar)+1rem)] md:max-h-[calc(100dvh-var(--top-bar)-2rem)]',
        className,
      )}
    >
      <header className="border-line border-b px-4 py-3">
        <p className="font-semibold text-ink">
          共 {total} 人{leftCount > 0 && <span className="font-normal text-note">，另有 {leftCount} 人已离班</span>}
        </p>
        <p className="text-ink-3 text-note">
          草稿 {drafted} · 已定稿 {published} · 未撰写 {missing}
        </p>
      </header>
      <ul ref={list} className="kit-rows min-h-0 flex-1 overflow-y-auto" onKeyDown={moveFocus}>
        {comments.map((comment, place) => {
          // The undefined passed to aria-current leaves the attribute out for the other rows. In
          // the badge, an unsaved text takes precedence over the stored status.
          const isSelected = comment.studentId === selectedId;
          return (
            <li key={comment.studentId} className="border-line border-t first:border-t-0">
              <button
                type="button"
                data-student-id={comment.studentId}
                aria-current={isSelected || undefined}
                // One step of the Tab key leads from the list to the editor.
                tabIndex={isSelected || (!isAnySelected && place === 0) ? 0 : -1}
                className={classNames(
                  'flex min-h-11 w-full items-center gap-2.5 px-4 py-1 text-left transition-colors focus-visible:-outline-offset-2',
                  isSelected ? 'bg-primary-soft shadow-[inset_3px_0_0_var(--color-primary)]' : 'hover:bg-sunken',
                )}
                onClick={() => onSelect(comment.studentId)}
              >
                <span className="min-w-6 text-ink-3 text-note">{comment.studentNo}</span>
                <span className="min-w-0 flex-1">
                  <span className="kit-name text-ink">{nameBesideNumber(comment)}</span>
                  {comment.hasLeft && <span className="inline-block text-ink-3 text-note">（已离班）</span>}
                </span>
                {isWaiting(comment) ? (
                  <StatusBadge tone="danger">未保存</StatusBadge>
                ) : (
                  <CommentBadge comment={comment} />
                )}
              </button>
            </li>
          );
        })}
      </ul>
    </Sheet>
  );
}
