/*
 * Loads the student's profile for the current comment term and reduces it to one word of progress,
 * or to a retry button.
 */
import { Button } from '#core/kit/Button.tsx';
import { useLoad } from '#core/request/load.tsx';
import { getStudentProfile360 } from '#student_profile/client/student-profile.ts';
import { useCommentTerm } from '#student_profile/parts/use-comment-term.ts';
import { sectionStateLabel } from '../../../model/cockpit-labels.ts';

/** How far the student's comment of this term has come. */
export function TermComment({ studentId }: { studentId: string }) {
  const term = useCommentTerm();
  const { data, isError, refetch } = useLoad(['student-profile', studentId, term], (signal) =>
    getStudentProfile360(studentId, term, signal),
  );
  // Asked before isError, so a known EMPTY stands even if a later read failed.
  if (data?.termComment.state === 'EMPTY') return '尚未开始';
  if (isError) {
    return (
      <>
        加载失败
        <Button variant="secondary" size="sm" className="ml-2" onClick={() => refetch()}>
          重试
        </Button>
      </>
    );
  }
  // Also covers the time before any data, when the state is undefined.
  if (data?.termComment.state !== 'READY') return sectionStateLabel(data?.termComment.state) ?? '读取中';
  // Every status other than PUBLISHED reads as a draft, a missing one included.
  return data.termComment.data?.status === 'PUBLISHED' ? '已发布' : '草稿';
}
