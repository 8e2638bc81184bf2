import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import type { Saving } from '#core/request/use-saving.ts';
import { mondayFirstWeekdayNames, todayIsoDate } from '#core/time/school-dates.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { createDutyRoster, createDutyRosterFromResource } from '../../../client/duty-rosters.ts';
import type { DutyResourceTemplate } from '../../../client/duty-template.ts';
import { LONGEST_DUTY_NAME, MOST_CYCLE_DAYS, SHORTEST_DUTY_NAME } from '../../../contract/duty-roster.ts';
import { DEFAULT_CYCLE_DAYS } from '../../../model/duty/duty-sheet.ts';

const CYCLES = Array.from({ length: MOST_CYCLE_DAYS }, (_, index) => index + 1);

/** One for all openings: a creation tried again unchanged is the same one. */
const keys = createIdempotencyKeeper();

export function CreateDutyDialog({
  classId,
  className = '',
  template,
  open,
  onClose,
  saving: { isSaving: isCreating, save },
  onCreated,
}: {
  classId: string;
  className: string | undefined;
  /** Not given for a blank roster. */
  template?: DutyResourceTemplate | null;
  open: boolean;
  onClose: () => void;
  saving: Saving;
  onCreated: () => void;
}) {
  const isBlank = template === undefined;
  const [name, setName] = useState(() =>
    isBlank ? `${className}卫生值日表` : `${className}${template?.title ?? ''}`.slice(0, LONGEST_DUTY_NAME),
  );
  const [startDate, setStartDate] = useState(todayIsoDate);
  const [cycleDays, setCycleDays] = useState(DEFAULT_CYCLE_DAYS);
  const isComplete = name.trim().length >= SHORTEST_DUTY_NAME && startDate !== '';

  async function send() {
    const draft = { classId, name: name.trim(), startDate };
    if (isBlank) return createDutyRoster({ ...draft, cycleDays });
    if (!template) throw new Error('模板尚未准备好，请返回资源页重新打开。');
    const { resourceId, revisionId } = template;
    const request = { ...draft, resourceId, revisionId };
    await createDutyRosterFromResource(request, keys.keyFor(JSON.stringify(request)));
    keys.forget();
  }

  async function create() {
    if (!isComplete || !(await save(send, '值日表创建失败'))) return;
    toastSuccess('值日表已创建');
    onClose();
    onCreated();
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isCreating}
      onSubmit={create}
      title={isBlank ? '创建卫生值日表' : '确认使用资源模板'}
      description={`将为${className || '当前班级'}创建一张当前生效的值日表；不会覆盖已有表。`}
      cancellable
      footer={
        <Button type="submit" disabled={!isComplete} loading={isCreating} loadingText="创建中…">
          创建值日表
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        {template && (
          <div className="rounded-control bg-sunken px-4 py-3 text-small">
            <p className="text-ink">
              {template.title} · 周一至周{mondayFirstWeekdayNames[template.cycleDays - 1]}
            </p>
            <p>{template.layout.tasks.join('、')}</p>
            <p>安排格为空，创建后再给学生分配。</p>
          </div>
        )}
        <Field label="名称" required>
          <TextInput
            maxLength={LONGEST_DUTY_NAME}
            disabled={isCreating}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </Field>
        <Field label="开始日期" required>
          <DateInput disabled={isCreating} value={startDate} onChange={setStartDate} />
        </Field>
        {isBlank && (
          <Field label="循环天数">
            <Select
              disabled={isCreating}
              value={cycleDays}
              onChange={(event) => setCycleDays(Number(event.target.value))}
            >
              {CYCLES.map((days) => (
                <option key={days} value={days}>
                  {days} 天
                </option>
              ))}
            </Select>
          </Field>
        )}
      </div>
    </Dialog>
  );
}
