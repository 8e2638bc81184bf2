/*
 * Lays out the overview tab and decides for each card what it shows and where its action leads.
 * Profile-based cards in the first sheet receive their content through whenReady and can show a
 * state of their own, while honours and note appear only once the profile is there. Attendance
 * depends on the class instead. Chosen exam and metric live with the parent: they come in through
 * view and go back through onView.
 */
import { demoQuerySuffix, isGuestPreview } from '#core/guest/guest-preview.ts';
import { Sheet } from '#core/kit/Sheet.tsx';
import { withClassId } from '#shell/navigation/route-links.ts';
import {
  fiveEducationOf,
  growthTrendOf,
  honoursOf,
  isAllowed,
  noteOf,
  recentEvaluationsOf,
  recentGradesOf,
  whenReady,
} from '../../../model/profile-cards.ts';
import { FiveEducationCard } from '../charts/FiveEducationCard.tsx';
import { GrowthTrendCard } from '../charts/GrowthTrendCard.tsx';
import type { CardAction } from '../ProfileCard.tsx';
import type { PageView } from '../page-view.ts';
import { useStudentPage } from '../student-page.ts';
import { AttendanceStripCard } from './AttendanceStripCard.tsx';
import { HonoursCard } from './HonoursCard.tsx';
import { NoteCard } from './NoteCard.tsx';
import { RecentEvaluationsCard } from './RecentEvaluationsCard.tsx';
import { RecentGradesCard } from './RecentGradesCard.tsx';

interface OverviewProps {
  view: PageView;
  /**
   * Receives only the field that changed, such as the exam, so the parent has to merge it into the
   * view it holds.
   */
  onView: (change: Partial<PageView>) => void;
}

export function Overview({ view, onView }: OverviewProps) {
  const { student, profile: load, mayFollowUp, mayEvaluate, show } = useStudentPage();
  const profile = load.kind === 'ready' ? load.profile : null;
  // Three conditions must hold: the profile is read, it allows the action, and this is no guest
  // preview. The null check also has to come first because isAllowed reads the profile.
  const mayChange = (action: Parameters<typeof isAllowed>[1]) =>
    profile !== null && isAllowed(profile, action) && !isGuestPreview();
  /** No card leads on before it knows what it shows. */
  const leadTo = (label: string, path: string, join = '?'): CardAction | undefined =>
    profile ? { label, to: `${path}${demoQuerySuffix(join)}` } : undefined;
  /** That page is for those who evaluate. */
  const leadToGrowth = (label: string, path: string) => (mayEvaluate ? leadTo(label, path) : undefined);
  // Worked out once because the card needs three parts of the same result: content, options and
  // chosen exam. It is null exactly while no profile is ready; the options are then empty and no
  // exam is chosen.
  const grades = profile && recentGradesOf(profile, view.examId);
  // Gives only colour and style. Each card adds the sides on which it needs a line, and these
  // change at 48rem, where the sheet becomes two columns.
  const line = 'border-line-strong border-dashed';

  // The five-education action opens the targets dialog only with the permission, a class and
  // growth data, since the dialog saves to the class and builds its fields from that data.
  // Otherwise it is a link for those who may evaluate, and nothing for the rest. The second sheet
  // is left out when there is neither class nor profile, so no empty frame appears. The follow-up
  // address already carries a query, hence '&' as the joining sign.
  return (
    <section
      aria-label="学生档案概览"
      className="grid gap-4 max-md:gap-2 @[68rem]:gap-6 @[68rem]:grid-cols-[minmax(0,1fr)_20rem] @[68rem]:items-start"
    >
      <Sheet className="grid @[48rem]:grid-cols-[2fr_3fr]">
        <FiveEducationCard
          content={whenReady(load, fiveEducationOf)}
          action={
            mayChange('PROFILE_360_MANAGE_GROWTH_TARGETS') && student.class && profile?.growth.data
              ? { label: '五育详情', onClick: () => show('growth-targets') }
              : leadToGrowth('五育详情', '/growth/rewards')
          }
        />
        <RecentEvaluationsCard
          content={whenReady(load, recentEvaluationsOf)}
          action={leadToGrowth('全部记录', '/growth/evaluate')}
          className={`${line} border-t @[48rem]:border-t-0 @[48rem]:border-l`}
        />
        <RecentGradesCard
          content={whenReady(load, () => grades?.content ?? { kind: 'loading' })}
          options={grades?.options ?? []}
          chosenId={grades?.chosenId}
          onChoose={(examId) => onView({ examId })}
          action={leadTo('成绩详情', '/data/grades')}
          className={`${line} border-t`}
        />
        <GrowthTrendCard
          content={whenReady(load, growthTrendOf)}
          metric={view.metric}
          onMetric={(metric) => onView({ metric })}
          action={leadToGrowth('成长详情', '/growth/rewards')}
          className={`${line} border-t @[48rem]:border-l`}
        />
      </Sheet>
      {(student.class || profile) && (
        <Sheet className="grid divide-line @[48rem]:@max-[68rem]:auto-cols-fr @[48rem]:@max-[68rem]:grid-flow-col @[48rem]:@max-[68rem]:divide-x @max-[48rem]:divide-y @[68rem]:divide-y">
          {student.class && <AttendanceStripCard />}
          {profile && (
            <HonoursCard
              content={honoursOf(profile)}
              action={
                mayChange('PROFILE_360_MANAGE_HONORS')
                  ? { label: '全部荣誉', onClick: () => show('honours') }
                  : undefined
              }
            />
          )}
          {profile && (
            <NoteCard
              content={noteOf(profile)}
              action={
                mayFollowUp
                  ? leadTo('查看来源', withClassId(`/class/followups?studentId=${student.id}`, student.class?.id), '&')
                  : undefined
              }
            />
          )}
        </Sheet>
      )}
    </section>
  );
}
