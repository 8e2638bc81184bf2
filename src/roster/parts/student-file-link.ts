import type { MouseEvent } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';

const FROM_ROSTER = { isFromRoster: true };

/** Where a link in the roster leads to: the file of a student, which then knows the way back. */
export const studentFileLink = (studentId: string) => ({
  to: `/class/roster/${studentId}${demoQuerySuffix()}`,
  state: FROM_ROSTER,
});

/** For the link back: who came from the roster finds it as she left it, with what she searched for. */
export function useWayBackToRoster() {
  const { state } = useLocation();
  const navigate = useNavigate();
  return (event: MouseEvent) => {
    if (!state?.isFromRoster || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    navigate(-1);
  };
}
