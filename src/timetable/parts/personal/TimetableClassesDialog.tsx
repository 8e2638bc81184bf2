import { useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { messageOf } from '#core/request/errors.ts';
import { refreshShown } from '#core/request/query-client.ts';
import {
  archiveTimetableClass,
  linkTimetableClass,
  unlinkTimetableClass,
  updateTimetableClass,
} from '../../client/timetable-classes.ts';
import {
  LONGEST_TIMETABLE_CLASS_NAME,
  LONGEST_TIMETABLE_CLASS_SUBJECT,
  type TimetableClass,
} from '../../contract/timetable-classes.ts';
import { CLASS_NAME_REFUSAL, CreateTimetableClassDialog } from './CreateTimetableClassDialog.tsx';
import { ownTimetable } from './save-courses.ts';
import { useClassTargets } from './use-class-targets.ts';

/** 课程表班级: the classes that only this teacher's timetable knows. */
export function TimetableClassesDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { classes, timetableClasses, keep, reload } = useClassTargets();
  const [changingId, setChangingId] = useState<string | null>(null);
  const [message, setMessage] = useState('');
  const dialogs = useDialogs<'new-class'>();

  async function change(id: string, send: () => Promise<TimetableClass>, fallbackMessage: string) {
    setChangingId(id);
    setMessage('');
    try {
      await keep(await send());
      void refreshShown(ownTimetable.queryKey); // its courses bear the names of their classes
    } catch (error) {
      setMessage(messageOf(error, fallbackMessage));
      await reload(); // it may have been changed elsewhere
    } finally {
      setChangingId(null);
    }
  }

  return (
    <Dialog
      open={open}
      width="lg"
      busy={changingId !== null}
      onClose={onClose}
      title="课程表班级"
      description="这些班级只属于当前教师，用于个人课表。可选地关联一个你有权限查看的 Kelvo 正式班级；不会改变正式班级本身。"
      footer={
        <>
          <Button variant="secondary" disabled={changingId !== null} onClick={() => dialogs.show('new-class')}>
            新建课程表班级
          </Button>
          <Button disabled={changingId !== null} onClick={onClose}>
            完成
          </Button>
        </>
      }
    >
      {message ? (
        <p role="alert" className="mb-3 text-bad text-small">
          {message}
        </p>
      ) : null}
      {timetableClasses.length === 0 ? <p className="text-small">还没有课程表班级，先创建一个吧。</p> : null}
      <ul className="divide-y divide-line">
        {timetableClasses.map((record) => (
          <TimetableClassRow
            // What is typed begins again when the record has changed.
            key={`${record.id} ${record.version}`}
            record={record}
            classes={classes}
            isChanging={changingId === record.id}
            onChange={(send, fallbackMessage) => change(record.id, send, fallbackMessage)}
            onRefuse={setMessage}
          />
        ))}
      </ul>
      <CreateTimetableClassDialog
        key={dialogs.openings['new-class']}
        open={dialogs.open === 'new-class'}
        onClose={dialogs.close}
      />
    </Dialog>
  );
}

interface TimetableClassRowProps {
  record: TimetableClass;
  classes: readonly ClassRecord[];
  isChanging: boolean;
  onChange: (send: () => Promise<TimetableClass>, fallbackMessage: string) => void;
  onRefuse: (message: string) => void;
}

const states: Record<string, string> = { ARCHIVED: '已归档', LINKED: '已关联' };

function TimetableClassRow({ record, classes, isChanging, onChange, onRefuse }: TimetableClassRowProps) {
  const { id, version: expectedVersion, linkedClassId, status } = record;
  const [name, setName] = useState(record.displayName);
  const [subject, setSubject] = useState(record.subject ?? '');
  const isArchived = status === 'ARCHIVED';
  const isFixed = isArchived || isChanging;

  function save() {
    const displayName = name.trim();
    if (!displayName || displayName.length > LONGEST_TIMETABLE_CLASS_NAME) return onRefuse(CLASS_NAME_REFUSAL);
    const body = { expectedVersion, displayName, subject: subject.trim() || null };
    onChange(() => updateTimetableClass(id, body), '课程表班级更新失败，请稍后重试。');
  }

  function link(classId: string) {
    const send = () =>
      classId
        ? linkTimetableClass(id, { expectedVersion, linkedClassId: classId })
        : unlinkTimetableClass(id, { expectedVersion });
    if (classId !== (linkedClassId ?? '')) onChange(send, '课程表班级关联更新失败，请稍后重试。');
  }

  return (
    <li className="py-4 first:pt-0">
      <div className="mb-2 flex flex-wrap items-center gap-2">
        <h3 className="font-semibold text-ink">{record.displayName}</h3>
        <StatusBadge tone={status === 'LINKED' ? 'success' : 'muted'}>{states[status] ?? '可用'}</StatusBadge>
        <span className="text-ink-3 text-note">版本 {expectedVersion}</span>
        <span className="ml-auto flex gap-2">
          {linkedClassId ? (
            <Button variant="ghost" size="sm" disabled={isChanging} onClick={() => link('')}>
              解除关联
            </Button>
          ) : null}
          {isArchived ? null : (
            <Button
              once
              variant="ghost"
              size="sm"
              disabled={isChanging}
              onClick={() =>
                onChange(() => archiveTimetableClass(id, { expectedVersion }), '课程表班级归档失败，请稍后重试。')
              }
            >
              归档
            </Button>
          )}
        </span>
      </div>
      <div className="grid gap-3 md:grid-cols-[1fr_1fr_1fr_auto] md:items-end">
        <Field label="名称">
          <TextInput
            value={name}
            disabled={isFixed}
            maxLength={LONGEST_TIMETABLE_CLASS_NAME}
            onChange={({ target }) => setName(target.value)}
          />
        </Field>
        <Field label="学科">
          <TextInput
            value={subject}
            disabled={isFixed}
            maxLength={LONGEST_TIMETABLE_CLASS_SUBJECT}
            placeholder="学科（可选）"
            onChange={({ target }) => setSubject(target.value)}
          />
        </Field>
        <Field label="关联正式班级">
          <Select value={linkedClassId ?? ''} disabled={isFixed} onChange={({ target }) => link(target.value)}>
            <option value="">不关联</option>
            {linkedClassId && !classes.some((one) => one.id === linkedClassId) ? (
              <option value={linkedClassId} disabled>
                已关联的班级
              </option>
            ) : null}
            {classes.map((one) => (
              <option key={one.id} value={one.id}>
                {one.name}
              </option>
            ))}
          </Select>
        </Field>
        <Button variant="secondary" disabled={isArchived} loading={isChanging} onClick={save}>
          保存
        </Button>
      </div>
    </li>
  );
}
