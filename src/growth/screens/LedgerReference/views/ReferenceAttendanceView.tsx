/*
 * Takes the roll for one lesson. Each student's status pill opens a set of choices beneath the
 * row, and choosing one sends the change and closes it. Statuses, remark and phase live in the
 * shared state, so they outlast a visit to another view; which row is open is local. Saving a
 * draft and submitting are separate actions without a payload, since the reducer already holds the
 * data they concern.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Field } from '#core/kit/Field.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import type { LedgerReferenceState } from '../../../model/ledger-reference.ts';
import { attendanceLabels, type ReferenceAttendance } from '../../../model/ledger-reference-data.ts';
import {
  ReferenceList,
  ReferenceListRow,
  ReferenceNote,
  ReferenceSection,
  ReferenceStudentAvatar,
  TaskHead,
} from '../pieces.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';
import { StatusButtons } from './StatusButtons.tsx';

/**
 * The pill and the choices that open under it share these classes, so a status keeps its colour in
 * both.
 */
const tones: Record<ReferenceAttendance, string> = {
  NORMAL: 'bg-primary-soft text-primary',
  LATE: 'bg-warn-soft text-warn',
  LEAVE: 'bg-info-soft text-info',
  ABSENT: 'bg-bad-soft text-bad',
};

/**
 * Turns the phase into the badge's wording and tone. Keyed by the state's own type, so a new phase
 * must be given an entry here.
 */
const phases: Record<LedgerReferenceState['attendancePhase'], { label: string; tone: StatusBadgeTone }> = {
  UNSAVED: { label: '尚未保存', tone: 'muted' },
  DRAFT: { label: '已暂存', tone: 'warning' },
  SUBMITTED: { label: '已提交', tone: 'success' },
};

export function ReferenceAttendanceView({ state, send }: ReferenceViewProps) {
  const { students, attendanceRows, attendancePhase, attendanceRemark, attendanceChangedStudentIds } = state;
  // A single id rather than a set, so opening one student's choices closes those of another. Null
  // means that none are open.
  const [openId, setOpenId] = useState<string | null>(null);
  const phase = phases[attendancePhase];
  return (
    <>
      <TaskHead
        kicker={null}
        title="2026-07-28 · 第 4 节"
        note="打开页面不会创建记录；暂存后全部状态视为已确认。"
        badge={<StatusBadge tone={phase.tone}>{phase.label}</StatusBadge>}
      />
      <ReferenceSection title="点名册" description="点击状态胶囊后明确选择，不循环切换">
        <ReferenceList>
          {students.map((student) => {
            const { id, name, number, group, longLeave } = student;
            // Students and attendance rows are separate lists joined by id, so their orders need
            // not match. The student list sets the order on screen.
            const status = attendanceRows.find(({ studentId }) => studentId === id)?.status;
            // A student without an attendance row is left out of the roll instead of being shown
            // with an assumed status.
            if (!status) return null;
            const isOpen = openId === id;
            // For a student on long leave the line tells where the prefilled status comes from;
            // for others it gives number and group. A student with number 7 in group A would read
            // "7 号 · A".
            const origin = longLeave ? '长期请假计划预填' : `${number} 号 · ${group}`;
            // Long leave tints the whole row but does not lock it: the pill works as for anyone
            // else. The mark for a teacher's change is added to the line according to
            // attendanceChangedStudentIds, not by comparing statuses here. The pill's aria-label
            // joins name and status, because the status alone would not tell a screen reader whose
            // it is.
            return (
              <div key={id} className={longLeave ? 'bg-info-soft/60' : undefined}>
                <ReferenceListRow
                  leading={<ReferenceStudentAvatar student={student} size="small" />}
                  title={name}
                  meta={`${origin}${attendanceChangedStudentIds.includes(id) ? ' · 教师已调整' : ''}`}
                  trailing={
                    <button
                      type="button"
                      aria-expanded={isOpen}
                      aria-label={`${name}：${attendanceLabels[status]}`}
                      onClick={() => setOpenId(isOpen ? null : id)}
                      className={classNames(
                        'flex h-8 shrink-0 items-center gap-1 rounded-full px-3 font-semibold text-small [&>svg]:size-3.5',
                        tones[status],
                      )}
                    >
                      {attendanceLabels[status]}
                      <ChevronDown />
                    </button>
                  }
                />
                {isOpen && (
                  <StatusButtons
                    labels={attendanceLabels}
                    tones={tones}
                    value={status}
                    onChoose={(next) => {
                      // Choosing sets exactly the status picked, with no cycling through values.
                      // React batches the two updates made in this handler, so the new status and
                      // the closed row appear in one render.
                      send({ type: 'SET_ATTENDANCE', studentId: id, status: next });
                      setOpenId(null);
                    }}
                  />
                )}
              </div>
            );
          })}
        </ReferenceList>
      </ReferenceSection>
      <Field label="整场备注">
        <Textarea
          placeholder="选填，例如：体育馆临时集合"
          value={attendanceRemark}
          onChange={(event) => send({ type: 'SET_ATTENDANCE_REMARK', remark: event.target.value })}
        />
      </Field>
      {attendancePhase === 'DRAFT' && (
        <ReferenceNote tone="amber">
          模拟草稿已确认全部状态；正式接入后到期可自动提交，并在到期前提醒创建者。
        </ReferenceNote>
      )}
      <div className="grid grid-cols-2 gap-2">
        <Button variant="secondary" onClick={() => send({ type: 'SAVE_ATTENDANCE_DRAFT' })}>
          暂存
        </Button>
        <Button onClick={() => send({ type: 'SUBMIT_ATTENDANCE' })}>提交</Button>
      </div>
    </>
  );
}
