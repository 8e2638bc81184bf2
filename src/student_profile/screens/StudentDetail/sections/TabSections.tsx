import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';
import { todayIsoDate } from '#core/time/school-dates.ts';
import type { AttendanceDayStatus } from '#roster/contract/roster-overview.ts';
import { attendanceDayBadge } from '#roster/model/cockpit-labels.ts';
import { formatProfileDateTime, observationValueText } from '../../../model/profile-texts.ts';
import { useCommentTerm } from '../../../parts/use-comment-term.ts';
import type { ProfileTab } from '../page-view.ts';
import { useStudentPage } from '../student-page.ts';
import { ListedItems } from './ListedItems.tsx';
import { SourceSectionCard } from './SourceSectionCard.tsx';

/** A page of the workbench about the student's class; without one the page chooses. */
const ofClass = (path: string, classId: string | null, query: Record<string, string>) =>
  classId ? `${path}?${new URLSearchParams({ classId, ...query })}${demoQuerySuffix('&')}` : path;

/** What the sources behind a tab know. */
export const TAB_SECTIONS: Record<Exclude<ProfileTab, 'overview'>, () => ReactNode> = {
  grades: () => <GradesSection />,
  behavior: () => (
    <div className="grid @[48rem]:grid-cols-2 @[48rem]:*:not-first:border-l">
      <AttendanceSection />
      <ObservationsSection />
    </div>
  ),
  growth: () => <GrowthSection />,
  family: () => <GuardianSection />,
  archive: () => <TermCommentSection />,
};

/** Figures that belong together, without a box for each. */
function Tiles({ children }: { children: ReactNode }) {
  return <dl className="flex flex-wrap gap-x-10 gap-y-3 max-md:gap-x-5">{children}</dl>;
}

function Tile({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex min-w-16 flex-col-reverse">
      <dt className="text-ink-3 text-note">{label}</dt>
      <dd className="font-semibold text-figure text-ink">{children}</dd>
    </div>
  );
}

const Note = ({ children }: { children: ReactNode }) => <p className="mt-3 text-small">{children}</p>;

function AttendanceSection() {
  return (
    <SourceSectionCard
      title="考勤与请假"
      description="近 30 天考勤与当前请假档案"
      action="PROFILE_360_VIEW"
      sectionOf={({ attendance }) => attendance}
      link={{
        label: '查看考勤',
        to: ({ classGroupId }) => ofClass('/class/attendance', classGroupId, { date: todayIsoDate() }),
      }}
      emptyTitle="暂无考勤摘要"
    >
      {({ counts, leavePlans }) => (
        <>
          <Tiles>
            {Object.entries(counts).map(([status, count]) => (
              <Tile key={status} label={attendanceDayBadge(status as AttendanceDayStatus).label}>
                {typeof count === 'number' ? count : '—'}
              </Tile>
            ))}
          </Tiles>
          <Note>
            请假档案 {leavePlans.length} 条
            {leavePlans[0] && ` · 最近 ${leavePlans[0].startDate} 至 ${leavePlans[0].endDate}`}
          </Note>
        </>
      )}
    </SourceSectionCard>
  );
}

function GradesSection() {
  return (
    <SourceSectionCard
      title="成绩"
      isNamedAbove
      description="近期已记录成绩"
      action="PROFILE_360_VIEW"
      sectionOf={({ grades }) => grades}
      link={{ label: '成绩中心', to: () => `/data/grades${demoQuerySuffix()}` }}
      emptyTitle="暂无成绩摘要"
    >
      {({ recent }) => (
        <ListedItems
          items={recent}
          emptyTitle="暂无成绩记录"
          more={(count) => `其余 ${count} 条请在成绩中心展开查看。`}
        >
          {({ examId, examTitle, subjectName, occurredOn, rawScore, fullScore }) => (
            <li key={`${examId}-${subjectName}`}>
              <Link to={`/data/grades?examId=${examId}${demoQuerySuffix('&')}`} className="group block">
                <span className="block text-ink group-hover:text-primary">
                  {examTitle}
                  {subjectName && <span className="ml-2 text-small">{subjectName}</span>}
                </span>
                <span className="block text-ink-3 text-note">
                  {occurredOn} · {rawScore ?? '—'}
                  {fullScore !== null && ` / ${fullScore}`}
                </span>
              </Link>
            </li>
          )}
        </ListedItems>
      )}
    </SourceSectionCard>
  );
}

function GrowthSection() {
  return (
    <SourceSectionCard
      title="成长"
      isNamedAbove
      description="权威余额与近期流水"
      action="PROFILE_360_VIEW"
      sectionOf={({ growth }) => growth}
      link={{ label: '成长激励', to: () => `/growth/rewards${demoQuerySuffix()}` }}
      emptyTitle="暂无成长摘要"
    >
      {({ growthValueBalance, beanBalance, recentTransactions }) => (
        <>
          <Tiles>
            <Tile label="成长值">{growthValueBalance}</Tile>
            <Tile label="星粒">{beanBalance}</Tile>
          </Tiles>
          <Note>
            近期流水 {recentTransactions.length} 条
            {recentTransactions[0]?.reason && ` · ${recentTransactions[0].reason}`}
          </Note>
        </>
      )}
    </SourceSectionCard>
  );
}

function ObservationsSection() {
  const { mayFollowUp } = useStudentPage();
  return (
    <SourceSectionCard
      title="档案观察"
      description="组织档案与跟进回写"
      action="PROFILE_360_VIEW_OBSERVATIONS"
      sectionOf={({ observations }) => observations}
      link={mayFollowUp ? { label: '查看跟进', to: () => `/class/followups${demoQuerySuffix()}` } : undefined}
      emptyTitle="暂无档案观察"
    >
      {({ items }) => (
        <ListedItems items={items} emptyTitle="暂无档案观察" more={(count) => `其余 ${count} 条请在跟进中展开查看。`}>
          {({ id, label, value, observedAt }) => (
            <li key={id}>
              <span className="block text-ink">{label}</span>
              <span className="block text-small">
                {observationValueText(value) ?? '已记录观察'} · {formatProfileDateTime(observedAt)}
              </span>
            </li>
          )}
        </ListedItems>
      )}
    </SourceSectionCard>
  );
}

function TermCommentSection() {
  const term = useCommentTerm();
  return (
    <SourceSectionCard
      title="期末评语"
      description={`${term.academicYear} · ${term.termName}`}
      action="PROFILE_360_VIEW_TERM_COMMENT"
      sectionOf={({ termComment }) => termComment}
      link={{
        label: '前往评语',
        to: ({ classGroupId }) => ofClass('/growth/term-comments', classGroupId, term),
      }}
      emptyTitle="暂无期末评语"
    >
      {({ status, updatedAt }) => (
        <>
          <p className="text-ink">{status === 'PUBLISHED' ? '已定稿' : '草稿中'}</p>
          <p className="text-ink-3 text-note">
            {updatedAt ? `最近更新 ${formatProfileDateTime(updatedAt)}` : '尚无更新时间'}
          </p>
        </>
      )}
    </SourceSectionCard>
  );
}

function GuardianSection() {
  const { student, mayManage } = useStudentPage();
  const canBind = mayManage && student.status !== 'ARCHIVED';
  return (
    <SourceSectionCard
      title="家长绑定"
      description="当前有效绑定状态"
      action="PROFILE_360_VIEW_GUARDIAN_BINDING"
      sectionOf={({ guardianBinding }) => guardianBinding}
      link={canBind ? { label: '管理绑定', to: () => '#student-guardian-binding' } : undefined}
      emptyTitle="暂无家长绑定"
    >
      {({ activeCount }) => (
        <p className="text-ink">
          有效家长绑定 <span className="font-semibold">{activeCount} 位</span>
        </p>
      )}
    </SourceSectionCard>
  );
}
