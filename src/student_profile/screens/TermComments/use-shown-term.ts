import { useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { hasUnsavedWork } from '#core/page/unsaved-work.ts';
import type { TermSelection } from '../../contract.ts';
import { normalizeTermSelection } from '../../model/term-comments-page.ts';
import { useCommentTerm } from '../../parts/use-comment-term.ts';
import { isSameTerm } from './use-comment-list.ts';

/** What the address names of a term; the rest is that of the present one. */
function termInAddress(query: URLSearchParams, present: TermSelection): TermSelection | null {
  const { academicYear, termName } = Object.fromEntries(query);
  return academicYear || termName
    ? { academicYear: academicYear || present.academicYear, termName: termName || present.termName }
    : null;
}

/**
 * The term that the address names, else the present one, until she types another. When a link leads from one term to
 * another, or the term turns while the page is open, the page begins anew, but never over something unsaved: then the next
 * link does it.
 */
export function useShownTerm() {
  const [query] = useSearchParams();
  const { key } = useLocation();
  const present = useCommentTerm();
  const named = termInAddress(query, present);
  const opened = { term: named ?? present, isNamed: named !== null };
  const [shown, setShown] = useState({ ...opened, openings: 1, key, present });

  const isLed = key !== shown.key;
  if (isLed || !isSameTerm(present, shown.present)) {
    // What was typed and loaded stands in the address, too.
    const isOther = isLed ? !isSameTerm(opened.term, normalizeTermSelection(shown.term)) : !shown.isNamed;
    const beginsAnew = isOther && !hasUnsavedWork();
    setShown({ ...shown, key, present, ...(beginsAnew && { ...opened, openings: shown.openings + 1 }) });
  }
  const typeTerm = (term: TermSelection) => setShown((former) => ({ ...former, term, isNamed: true }));
  return { ...shown, typeTerm };
}
