import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { useToday } from '#core/time/use-today.ts';
import type { TermSelection } from '../contract.ts';
import { commentTermOf } from '../model/comment-term.ts';

/** A day in the term of the comments that a guest sees. */
const DEMO_DAY = '2026-12-01';

/** The term for which comments are written now. In a page that is open for weeks it moves on. */
export function useCommentTerm(): TermSelection {
  const today = useToday();
  return commentTermOf(isGuestPreview() ? DEMO_DAY : today);
}
