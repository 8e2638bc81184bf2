/*
 * Shows the selected student's card beside the roster and saves the edits made in it. The table's
 * row fills the card at once, and the full record, loaded separately, takes over where it knows
 * more. Most edits go through save of useStudentRecord; those the table also shows are then copied
 * into its row with cockpit.patch, in that order, so a failed save leaves the table as it was.
 * Class positions take their own way through cockpit.savePositions. The small functions at the end
 * reconcile record and row or turn states into text.
 */
import { useDeferredValue } from 'react';
import { Link } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { Later } from '#core/kit/Later.tsx';
import { SidePanel, SidePanelPart } from '#core/kit/SidePanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { toastError } from '#core/toasts.tsx';
import { useSubjects } from '#shell/subjects/use-subject-names.ts';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import type { StudentRecord } from '../../../contract.ts';
import { sectionStateLabel } from '../../../model/cockpit-labels.ts';
import { type GenderValue, SCHOOL_TYPE_OPTIONS, type SchoolTypeOption } from '../../../model/student-labels.ts';
import { StudentAvatarSettingsPopover } from '../../../parts/student-avatar/StudentAvatarSettingsPopover.tsx';
import { studentFileLink } from '../../../parts/student-file-link.ts';
import { RecentHomeworkDots } from '../cockpit/RecentHomeworkDots.tsx';
import { TodayAttendanceChip } from '../cockpit/RowFacts.tsx';
import type { Cockpit } from '../cockpit/use-cockpit.ts';
import { BasicFieldEditor } from './BasicFieldEditor.tsx';
import { BehaviorHeatmapCard } from './BehaviorHeatmapCard.tsx';
import { ClassPositionsEditor } from './ClassPositionsEditor.tsx';
import { ClubTagsEditor } from './ClubTagsEditor.tsx';
import { GenderEditor } from './GenderEditor.tsx';
import { SchoolTypeEditor } from './SchoolTypeEditor.tsx';
import { TermComment } from './TermComment.tsx';
import { type BehaviorHeatmap, useBehaviorHeatmap } from './use-behavior-heatmap.ts';
import { useStudentRecord } from './use-student-record.ts';

/** One student beside the table; on phones a drawer from below. */
export function StudentSidePanel({ cockpit }: { cockpit: Cockpit }) {
  const { classId, load, selected } = cockpit;
  useSubjects(); // at hand before a card opens in which offices are chosen
  // Until load.data is there, the right to read roll calls counts as missing, so none are
  // requested on a guess.
  const heatmap = useBehaviorHeatmap(classId, {
    // Eight weeks of roll calls: they are asked for once the panel is on the screen.
    isShown: useDeferredValue(selected !== undefined),
    mayReadRollCalls: load.data?.allowedActions.includes('CLASS_COCKPIT_VIEW_ATTENDANCE') ?? false,
  });
  // The card is keyed by studentId, so another student gets a fresh one, and the last saved record
  // kept in useStudentRecord can't pass from one student to the next. The heatmap is held above
  // that key and survives the change.
  return (
    <SidePanel
      about={selected?.studentId}
      onClose={cockpit.deselect}
      title="学生档案卡片"
      description="只读摘要，完整档案在独立页面查看。"
      footer={
        selected && (
          <Link {...studentFileLink(selected.studentId)} className={classNames(buttonLook('secondary'), 'w-full')}>
            查看完整档案
          </Link>
        )
      }
    >
      {selected && <StudentCard key={selected.studentId} student={selected} cockpit={cockpit} heatmap={heatmap} />}
    </SidePanel>
  );
}

function StudentCard({
  student,
  cockpit,
  heatmap,
}: {
  student: CockpitStudentRow;
  cockpit: Cockpit;
  heatmap: BehaviorHeatmap;
}) {
  const { studentId, fullName } = student;
  const { record, isError, readAgain, save } = useStudentRecord(studentId);
  // Without a record, save returns without sending anything, and an editor would close as if it
  // had saved. Editing therefore waits for the record, whatever the permissions say.
  const editable = record !== undefined && cockpit.canEdit(student);
  const gender = record ? record.gender : student.gender;
  // The row with the record's status laid over it, so that the school type editor still gets a
  // complete row.
  const attending = record ? { ...student, ...attendanceOf(record) } : student;
  const automaticTags = record?.clubMembershipTags ?? student.clubMembershipTags;
  // The row's clubTags can hold automatic tags as well, since saveClubTags patches both kinds into
  // it. With automatic [A] and clubTags [A, B] only B is left as custom; otherwise A would be sent
  // as the teacher's own at the next save and count towards the limit.
  const customTags = (record?.clubTags ?? student.clubTags).filter((tag) => !automaticTags.includes(tag));

  async function saveSchoolType({ enrollmentStatus, residencyType }: SchoolTypeOption) {
    // Who is on leave or suspended still lives where they lived.
    const change = { enrollmentStatus, residencyType: residencyType ?? attending.residencyType };
    // A rejection passes through to the card of options, which shows the message; the patch below
    // is then skipped.
    await save(change);
    cockpit.patch(studentId, change);
  }

  async function saveGender(value: GenderValue) {
    try {
      // GenderEditor doesn't wait for this function, so an error not caught here would go
      // unhandled.
      await save({ gender: value });
      cockpit.patch(studentId, { gender: value });
    } catch (error) {
      toastError(messageOf(error, '保存失败，请稍后重试。')); // the list of choices has closed
    }
  }

  async function saveClubTags(clubTags: string[]) {
    await save({ clubTags });
    // The record gets the custom tags alone, but the row gets both kinds, automatic first.
    cockpit.patch(studentId, { clubTags: [...automaticTags, ...clubTags] });
  }

  // An emptied birth date or dormitory is sent as null, not as an empty string. Neither is patched
  // into the table: the card reads both from the record, which save has already updated in the
  // cache.
  return (
    <>
      <div className="flex items-center gap-3 pb-4">
        <StudentAvatarSettingsPopover
          studentId={studentId}
          studentName={fullName}
          gender={gender}
          readOnly={!editable}
          className="size-14"
        />
        <div className="min-w-0">
          <p className="flex flex-wrap items-center gap-1.5 font-semibold text-dialog text-ink">
            {fullName}
            <GenderEditor value={gender} editable={editable} onChange={saveGender} />
            <SchoolTypeEditor student={attending} editable={editable} onChange={saveSchoolType} />
          </p>
          <p className="text-note">{student.studentNo ? `学号 ${student.studentNo}` : '未设置学号'}</p>
        </div>
      </div>
      <BehaviorHeatmapCard heatmap={heatmap} studentId={studentId} />
      <SidePanelPart title="基本信息">
        <Facts>
          <Fact label="班级">{cockpit.load.data?.className}</Fact>
          <Fact label="出生日期">
            <BasicFieldEditor
              value={record?.birthDate}
              inputType="date"
              editable={editable}
              onSave={(text) => save({ birthDate: text || null })}
            />
          </Fact>
          <Fact label="班级职务">
            <ClassPositionsEditor
              student={{ ...student, ...laterPositions(student, record, cockpit.classId) }}
              editable={editable}
              onSave={cockpit.savePositions}
            />
          </Fact>
          <Fact
            label={
              <>
                宿舍
                <Link
                  to={`/class/dormitory?classId=${cockpit.classId}${demoQuerySuffix('&')}`}
                  className="ml-2 text-note text-primary"
                >
                  进入宿舍管理
                </Link>
              </>
            }
          >
            <BasicFieldEditor
              value={record?.dormitory}
              editable={editable}
              onSave={(text) => save({ dormitory: text || null })}
            />
          </Fact>
          <Fact label="家长绑定">{guardianText(student)}</Fact>
        </Facts>
        {!record && (
          <div className="flex min-h-small items-center justify-between gap-2 text-ink-3 text-note">
            <p role="status">{isError ? '档案基础信息暂时无法读取。' : '正在读取档案基础信息…'}</p>
            {isError && (
              <Button variant="secondary" size="sm" onClick={() => readAgain()}>
                重试
              </Button>
            )}
          </div>
        )}
      </SidePanelPart>
      <SidePanelPart title="今日状态">
        <Facts>
          <Fact label="出勤">
            <TodayAttendanceChip student={student} todayDate={cockpit.load.data?.teachingDays.at(-1)} />
          </Fact>
          <Fact label="近5次作业">
            <RecentHomeworkDots studentId={studentId} interactive />
          </Fact>
          <Fact label="星粒余额">{student.beanBalance ?? sectionStateLabel(student.growthState) ?? '暂无数据'}</Fact>
          <Fact label="社团信息">
            <ClubTagsEditor
              customTags={customTags}
              automaticTags={automaticTags}
              suggestedTags={cockpit.ownClubTags}
              editable={editable}
              onSave={saveClubTags}
            />
          </Fact>
        </Facts>
      </SidePanelPart>
      <SidePanelPart title="下一步">
        <Facts>
          <Fact label="待关注">{attentionText(student)}</Fact>
          <Fact label="期末评语">
            <Later place="读取中">
              <TermComment studentId={studentId} />
            </Later>
          </Fact>
        </Facts>
      </SidePanelPart>
    </>
  );
}

/** The record's own words, where the table knows them. */
function attendanceOf(record: StudentRecord): Pick<CockpitStudentRow, 'enrollmentStatus' | 'residencyType'> {
  // Looks up each key on its own. If an option carries the record's enrollmentStatus but none its
  // residencyType, the first is kept and the second becomes null.
  const known = <Key extends 'enrollmentStatus' | 'residencyType'>(key: Key): SchoolTypeOption[Key] | null =>
    SCHOOL_TYPE_OPTIONS.find((option) => option[key] === record[key])?.[key] ?? null;
  return { enrollmentStatus: known('enrollmentStatus'), residencyType: known('residencyType') };
}

/** What the student is in this class, when the record has later word of it than the table. */
function laterPositions(row: CockpitStudentRow, record: StudentRecord | undefined, classId: string) {
  const home = record?.class;
  // The record wins only for this same class and with a higher version. A row at 4 gives way to a
  // record at 5; a row at 5 or 6 stands, so a record read earlier can't bring back old positions.
  // Null adds nothing when spread.
  if (home?.id !== classId || home.membershipVersion <= row.membershipVersion) return null;
  // Positions and version travel together, so that the next save names the version its positions
  // belong to.
  return { classPositions: record?.classPositions ?? [], membershipVersion: home.membershipVersion };
}

/** Who may not see homework or follow-ups doesn't know that there is nothing. */
function attentionText({ attentionKinds, homeworkState, followupState }: CockpitStudentRow) {
  // Known items are counted first, even if homework or follow-ups are forbidden; the states matter
  // only when the list is empty.
  if (attentionKinds.length > 0) return `${attentionKinds.length} 项`;
  return [homeworkState, followupState].includes('FORBIDDEN') ? sectionStateLabel('FORBIDDEN') : '暂无';
}

function guardianText({ guardianState, activeGuardianCount }: CockpitStudentRow): string {
  // The count means something only in the READY state. Without this check, a 0 from a section that
  // is still loading or forbidden would read as "not bound".
  if (guardianState !== 'READY') return sectionStateLabel(guardianState) ?? '读取中';
  return activeGuardianCount > 0 ? `已绑定（${activeGuardianCount} 位）` : '未绑定';
}
