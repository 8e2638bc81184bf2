/*
 * Shows how far a term comment has come as a badge with a tone and a label.
 */
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { ClassTermComment } from '../../contract/term-comments.ts';
import { termCommentStatusLabel } from '../../model/term-comments-page.ts';

/**
 * A comment without a status isn't looked up here and gets the muted tone.
 */
const TONES = { PUBLISHED: 'success', DRAFT: 'warning' } as const;

export function CommentBadge({ comment }: { comment: ClassTermComment }) {
  return (
    <StatusBadge tone={comment.status ? TONES[comment.status] : 'muted'}>{termCommentStatusLabel(comment)}</StatusBadge>
  );
}
