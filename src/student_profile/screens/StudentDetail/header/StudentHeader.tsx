/*
 * Draws the summary at the top of a student's page: identity and actions on one side, growth
 * figures and the five-education radar on the other. The student record and the profile arrive
 * separately through useStudentPage, so name, class and buttons are drawn without waiting for the
 * profile. The profile travels as a load state, which AttentionStrip and GrowthSummary receive
 * whole and Keywords reads for itself. Nothing is saved here: the buttons call show with a
 * dialog's name, or lead to another page. The flag isCurrent holds back the changing actions,
 * while the way back stays open.
 */
import { ArrowLeft, MoreHorizontal, Pencil, Sprout } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { demoQuerySuffix, isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button, buttonLook, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Menu, MenuItem, MenuLine } from '#core/kit/Menu.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import type { StudentRecord } from '#roster/contract.ts';
import { GenderMark } from '#roster/parts/GenderMark.tsx';
import { StudentAvatarSettingsPopover } from '#roster/parts/student-avatar/StudentAvatarSettingsPopover.tsx';
import { useWayBackToRoster } from '#roster/parts/student-file-link.ts';
import { growthTotalsOf, type ProfileLoadState, radarOf, whenReady } from '../../../model/profile-cards.ts';
import {
  enrollmentStatusText,
  enrollmentTypeText,
  genderText,
  residencyTypeText,
  studentStatusLabel,
} from '../../../model/profile-texts.ts';
import { FiveEducationRadar } from '../charts/FiveEducationRadar.tsx';
import { CardContent } from '../ProfileCard.tsx';
import { useStudentPage } from '../student-page.ts';
import { AttentionStrip } from './AttentionStrip.tsx';

/** Who it is, what needs attention, and how the child grows: at the top of every tab. */
export function StudentHeader() {
  const { student, profile } = useStudentPage();
  // The @[68rem] variants measure the surrounding container, max-md measures the window.
  // GrowthSummary stands beside the identity only from 68rem of container width and below it
  // otherwise. Its dashed border moves from top to left at the same 68rem, so both places must
  // change together.
  return (
    <Sheet aria-label="学生身份与成长摘要">
      <div className="grid @[68rem]:grid-cols-[minmax(0,1fr)_20rem]">
        <div className="flex min-w-0 flex-col">
          <div className="flex-1 px-5 py-5 max-md:px-4 max-md:py-3">
            <Identity student={student} />
          </div>
          <AttentionStrip load={profile} />
        </div>
        <GrowthSummary load={profile} />
      </div>
    </Sheet>
  );
}

function Identity({ student }: { student: StudentRecord }) {
  // The avatar can be changed only when both flags hold: the record must be current and the user
  // must be allowed to manage it.
  const { isCurrent, mayManage } = useStudentPage();
  const { id, fullName, gender, provisional, classPositions } = student;
  // The text helpers answer '—' for a value without a text, and those are dropped here so that the
  // joined line has no stray dashes. If one of the three is '—', the other two are joined by a
  // single dot; if all three are, the list is empty and the whole 状态 fact is left out.
  const summary = [
    enrollmentTypeText(student.enrollmentType),
    enrollmentStatusText(student.enrollmentStatus),
    residencyTypeText(student.residencyType),
  ].filter((text) => text !== '—');
  // On wide windows there are three columns: avatar, name, actions, with the avatar spanning two
  // rows so that the facts start beside it. On phones two columns remain, and Actions dissolves
  // into this grid. Class positions serve as React keys, so one student's list must not repeat a
  // position. The list of facts is positioned relative because its hidden entries are placed
  // absolutely and should stay inside it.
  return (
    <div className="grid grid-cols-[auto_minmax(0,1fr)_auto] gap-x-5 gap-y-4 max-md:grid-cols-[auto_minmax(0,1fr)] max-md:gap-x-3 max-md:gap-y-3">
      <StudentAvatarSettingsPopover
        studentId={id}
        studentName={fullName}
        gender={gender}
        variant="detail"
        readOnly={!isCurrent || !mayManage}
        className="size-20! max-md:size-14! md:row-span-2"
      />
      <div className="min-w-0">
        <h1 className="flex flex-wrap items-center gap-x-2 gap-y-1 font-semibold text-ink text-page">
          {fullName}
          {gender === 'MALE' || gender === 'FEMALE' ? (
            <GenderMark gender={gender} />
          ) : (
            <span className="font-normal text-body text-ink-3">{genderText(gender)}</span>
          )}
          <StatusBadge tone={student.status === 'ARCHIVED' ? 'muted' : 'success'}>
            {studentStatusLabel(student.status)}
          </StatusBadge>
          {provisional && <StatusBadge tone="warning">临时档案</StatusBadge>}
          {classPositions.map((position) => (
            <Tag key={position}>{position}</Tag>
          ))}
        </h1>
        <p className="text-small">
          {student.class?.name ?? '未分班'} · 学号 {student.studentNo || '—'}
        </p>
      </div>
      <Actions student={student} />
      <dl
        data-student-basic-summary
        className="relative col-span-2 flex flex-wrap gap-x-8 gap-y-3 max-md:grid max-md:grid-cols-2 max-md:gap-x-4"
      >
        <SummaryFact label="姓名" isHidden>
          {fullName}
        </SummaryFact>
        <SummaryFact label="性别" isHidden>
          {genderText(gender)}
        </SummaryFact>
        <SummaryFact label="出生日期">{student.birthDate || '—'}</SummaryFact>
        <SummaryFact label="宿舍">{student.dormitory || '—'}</SummaryFact>
        {summary.length > 0 && <SummaryFact label="状态">{summary.join(' · ')}</SummaryFact>}
        <Guardian student={student} />
        <Keywords />
      </dl>
    </div>
  );
}

/** `isHidden`: it stands in large letters above already. */
function SummaryFact({ label, isHidden, children }: { label: string; isHidden?: boolean; children: ReactNode }) {
  // Hidden facts use sr-only rather than being left out, so a screen reader still finds name and
  // gender in the list of facts.
  return (
    <div className={isHidden ? 'sr-only' : 'min-w-0'}>
      <dt className="text-ink-3 text-note">{label}</dt>
      <dd className="text-ink">{children}</dd>
    </div>
  );
}

function Guardian({ student }: { student: StudentRecord }) {
  // The number becomes a link for calling only on a phone; elsewhere it is plain text.
  const isPhone = usePhone();
  const { guardianPhone: phone } = student;
  // Empty parts are filtered before joining, so a relation without a name shows no dangling dot.
  const label = [student.guardianRelation, student.guardianName].filter(Boolean).join(' · ');
  // With neither a label nor a number the fact disappears altogether, instead of leaving a heading
  // with nothing under it. One of the two is enough to keep it.
  if (!label && !phone) return null;
  // The tel: address keeps only digits and plus signs, so "555 01-23" is dialled as 5550123 while
  // the text shows it as it was entered. The negative margin undoes the padding that enlarges the
  // touch area, so the line does not grow taller.
  return (
    <SummaryFact label="监护人">
      {label && <span className="mr-2">{label}</span>}
      {phone && isPhone ? (
        <a href={`tel:${phone.replace(/[^+\d]/g, '')}`} className="-my-2 inline-block py-2 text-primary">
          {phone}
        </a>
      ) : (
        phone
      )}
    </SummaryFact>
  );
}

/** What teachers have noted of the child in a word or two. */
function Keywords() {
  const { profile: load } = useStudentPage();
  // A profile that is not ready, one whose keywords have no data and one with an empty list all
  // end as an empty array. The fact is then simply absent: no loading or error text is shown for
  // it.
  const keywords = (load.kind === 'ready' && load.profile.keywords.data?.items) || [];
  if (keywords.length === 0) return null;
  return <SummaryFact label="关键词">{keywords.map(({ keyword }) => keyword).join('、')}</SummaryFact>;
}

/** Until the record is that of the address it can only be looked at. */
function Actions({ student }: { student: StudentRecord }) {
  // The permissions decide whether a button exists at all, isCurrent whether it can be used. So
  // the buttons do not jump about when the record catches up with the address.
  const { isCurrent, rosterPath, show, mayManage, mayEvaluate } = useStudentPage();
  const goBack = useWayBackToRoster();
  // Archiving splits the actions in two. An archived student can be restored or deleted for good
  // but not evaluated; any other can be transferred, archived and evaluated.
  const isArchived = student.status === 'ARCHIVED';
  // In a guest preview the edit button stays and the menu goes. Transfer needs a class to leave,
  // so without one the item and its dividing line are both dropped and only archiving remains. The
  // evaluation link is made inert because a link has no disabled state as a button has. Its
  // address already has a question mark, hence the '&' handed to demoQuerySuffix.
  return (
    // On phones the way back stands above all, and what can be done below.
    <div className="flex items-start gap-2 max-md:contents">
      <Link
        to={rosterPath}
        onClick={goBack}
        className={classNames(
          buttonLook('ghost'),
          'max-md:order-first max-md:col-span-2 max-md:-ml-3.5 max-md:mr-auto',
        )}
      >
        <ArrowLeft />
        返回列表
      </Link>
      <div className="flex gap-2 max-md:order-last max-md:col-span-2 max-md:*:flex-1">
        {mayManage && (
          <Button variant="secondary" disabled={!isCurrent} onClick={() => show('basic-info')}>
            <Pencil />
            编辑档案
          </Button>
        )}
        {mayManage && !isGuestPreview() && (
          <Menu
            trigger={
              <IconButton label="更多" variant="secondary" disabled={!isCurrent} className="max-md:flex-none!">
                <MoreHorizontal />
              </IconButton>
            }
          >
            {isArchived ? (
              <>
                <MenuItem onClick={() => show('restore')}>恢复在读</MenuItem>
                <MenuLine />
                <MenuItem danger onClick={() => show('delete')}>
                  彻底删除
                </MenuItem>
              </>
            ) : (
              <>
                {student.class && <MenuItem onClick={() => show('transfer')}>转班</MenuItem>}
                {student.class && <MenuLine />}
                <MenuItem danger onClick={() => show('archive')}>
                  归档
                </MenuItem>
              </>
            )}
          </Menu>
        )}
        {!isArchived && mayEvaluate && (
          <Link
            to={`/growth/evaluate?studentId=${student.id}${demoQuerySuffix('&')}`}
            inert={!isCurrent}
            className={buttonLook('primary')}
          >
            <Sprout />
            评价学生
          </Link>
        )}
      </div>
    </div>
  );
}

function GrowthSummary({ load }: { load: ProfileLoadState }) {
  // Totals and radar are taken from the same load state by separate selectors, each with its own
  // wording for missing data. One half can therefore show figures while the other shows a
  // sentence.
  const totals = whenReady(load, growthTotalsOf, '成长数据暂不可用');
  const scores = whenReady(load, radarOf, '五育数据暂不可用');
  // Sentences need the whole width, figures do not.
  const layout =
    scores.kind === 'state'
      ? 'flex-col items-stretch justify-center *:flex-none'
      : 'items-center md:@max-[68rem]:justify-center md:@max-[68rem]:gap-16 md:@max-[68rem]:*:flex-none';
  // Only the radar's state chooses the layout: a sentence in its place stacks the two halves, a
  // drawn radar sets them side by side. Missing totals alone do not change it.
  return (
    <div
      className={classNames(
        'flex gap-4 border-line-strong border-t border-dashed px-5 py-3 max-md:px-4 @[68rem]:border-t-0 @[68rem]:border-l @[68rem]:px-4',
        layout,
      )}
    >
      <div className="min-w-24 flex-1">
        <CardContent content={totals} lines={2}>
          {({ growthValueTotal, beanBalance }) => (
            <>
              <p className="text-small">成长总值</p>
              <p className="font-semibold text-figure text-ink">{growthValueTotal}</p>
              <p className="text-ink-3 text-note">成长值</p>
              <p className="mt-2 text-small">星粒 {beanBalance}</p>
            </>
          )}
        </CardContent>
      </div>
      <div className="min-w-42 flex-1 @max-[68rem]:flex-none">
        <CardContent content={scores}>
          {(five) => <FiveEducationRadar scores={five} className="mx-auto w-42" />}
        </CardContent>
      </div>
    </div>
  );
}
