/*
 * Turns the state of the profile into one strip: a skeleton, a problem, a note that nothing needs
 * attention, or the first item with its links. The branches run from the whole profile to its
 * attention section and then to the items, and each relies on those before it. Each result carries
 * its state in `data-student-attention-state`.
 */
import { BellRing, CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { type CardPanel, describeSectionState, type ProfileLoadState } from '../../../model/profile-cards.ts';
import { useStudentPage } from '../student-page.ts';

const UNAVAILABLE = '需关注摘要暂不可用';

/** What a teacher should know before she speaks with the parents. */
export function AttentionStrip({ load }: { load: ProfileLoadState }) {
  const { student, mayFollowUp } = useStudentPage();
  if (load.kind === 'loading') {
    return (
      <Strip state="LOADING">
        <div role="status" aria-label="正在读取需关注摘要" className="flex-1">
          <TextSkeleton lines={2} lastLineWidth="66%" />
        </div>
      </Strip>
    );
  }
  if (load.kind === 'failed') {
    // The whole profile failed, so there is no section state to name. The tone serves instead, in
    // capitals: error becomes ERROR.
    const panel = { tone: load.tone, title: UNAVAILABLE, description: load.message };
    return <Problem state={load.tone.toUpperCase()} panel={panel} />;
  }
  const { attention, classGroupId, studentId } = load.profile;
  const { state, data, isHomeworkHidden } = attention;
  // Two states pass: EMPTY, with or without data, and READY if it has data. READY without data
  // counts as a problem like the rest.
  if (state !== 'EMPTY' && (state !== 'READY' || !data)) {
    // Where `describeSectionState` has no panel for the state, the general title is used, so a
    // problem isn't left blank.
    const panel = describeSectionState(state, true) ?? { tone: 'error' as const, title: UNAVAILABLE };
    return <Problem state={state} panel={panel} />;
  }
  const first = data?.items[0];
  // READY with an empty list ends here too. If homework is hidden from this teacher, the text says
  // so and doesn't claim that nothing at all needs attention.
  if (!first || !data) {
    return (
      <Strip state="EMPTY">
        {isHomeworkHidden ? (
          '作业无权查看，其他暂无需关注项'
        ) : (
          <>
            <CircleCheck className="text-good" />
            暂无需关注项
          </>
        )}
      </Strip>
    );
  }
  // Escapes the values for the address. Without a class, the student s1 gives
  // classId=&studentId=s1&create=1.
  const followup = new URLSearchParams({ classId: classGroupId ?? '', studentId, create: '1' });
  // Only the first item is spelled out, while the number is `data.total` and can be larger than
  // the list. The link to create a follow-up needs the right to do so and a student who isn't
  // archived.
  return (
    <Strip state="READY" className="bg-warn-soft">
      <span className="flex items-center gap-1.5 whitespace-nowrap font-semibold text-warn">
        <BellRing />
        需关注 {data.total} 项
      </span>
      <span className="min-w-0 flex-1 truncate text-ink max-md:order-last max-md:w-full max-md:flex-none">
        {first.title} · {first.reason}
      </span>
      <span className="ml-auto flex gap-4 whitespace-nowrap">
        <Link to={first.deepLink} className="text-primary">
          查看依据
        </Link>
        {isGuestPreview() ? (
          <span className="text-ink-3">演示只读</span>
        ) : (
          mayFollowUp &&
          student.status !== 'ARCHIVED' && (
            <Link to={`/class/followups?${followup}`} className="text-primary">
              创建跟进
            </Link>
          )
        )}
      </span>
    </Strip>
  );
}

function Strip({
  state,
  className = 'border-line border-t',
  children,
}: {
  state: string;
  /**
   * A given class replaces the default and isn't added to it: the strip with items has a coloured
   * ground and no line above.
   */
  className?: string;
  children: ReactNode;
}) {
  return (
    <div
      data-student-attention-state={state}
      className={`flex min-h-11 flex-wrap items-center gap-x-4 gap-y-1 px-5 py-2 text-small max-md:px-4 ${className}`}
    >
      {children}
    </div>
  );
}

/**
 * Has its own frame in place of `Strip`, as the panel brings its own layout.
 */
function Problem({ state, panel }: { state: string; panel: CardPanel }) {
  return (
    <div data-student-attention-state={state} className="px-5 pb-4 max-md:px-4">
      <StatusPanel compact mobileInline {...panel} />
    </div>
  );
}
