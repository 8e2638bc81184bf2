/*
 * Shows a dialog in which a teacher sets up a chain check-in and publishes it in one go. What is
 * typed is kept as a partial patch over computed defaults, so an untouched field follows the
 * defaults and a touched one wins. Submitting checks the form, creates the task with the chain
 * marker in its description and, where the answer is a draft, publishes it with a second request.
 * The entries are cleared, the dialog closed and the task handed to the caller only after these
 * requests succeed, so a failure leaves the form filled in.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox, Radio } from '#core/kit/Checkbox.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { changeCheckinTaskStatus, createCheckinTask, hasValidVersion } from '../../../client/checkin-tasks.ts';
import {
  CHECKIN_MODES,
  type CheckinMode,
  type CheckinTask,
  LONGEST_DESCRIPTION,
  LONGEST_TASK_NAME,
} from '../../../contract/checkin.ts';
import { chainCheckinMarker } from '../../../model/chain-checkin.ts';
import { chainModeLabels } from '../../../model/chain-rows.ts';
import { localDateTimeAfterHours, TOO_LONG, tomorrowNoon } from '../../Homework/create/task-form.ts';
import { useOpenedAt } from '../../Homework/create/use-opened-at.ts';

/**
 * Keyed by the whole CheckinMode union, so a mode added to that type does not compile until it has
 * an example here.
 */
const THEME_EXAMPLES: Record<CheckinMode, string> = {
  ONE_CLICK: '例如：今日作业完成打卡',
  TEXT: '例如：家长回执',
  IMAGE: '例如：今日作业照片打卡',
};

/** The marker stands above them in the description. */
const LONGEST_REMARKS = LONGEST_DESCRIPTION - chainCheckinMarker.length - 1;

/**
 * Takes the moment as an argument because the default due time depends on it. Without the cast,
 * mode would be inferred as string, and ChainForm, which is derived from this return value, could
 * no longer index the labels by mode.
 */
const newForm = (now: Date) => ({
  theme: '',
  remarks: '',
  dueAt: tomorrowNoon(now),
  mode: 'ONE_CLICK' as CheckinMode,
  notifyStudents: true,
  allowLateSubmission: false,
  enableReview: false,
});
type ChainForm = ReturnType<typeof newForm>;

/** What is typed stays until it is published. */
export function CreateChainDialog({
  classId,
  open,
  onClose,
  onCreated,
}: {
  classId: string;
  open: boolean;
  onClose: () => void;
  onCreated: (task: CheckinTask) => void;
}) {
  // Holds just the fields that were touched, so an empty object is an untouched form.
  const [entered, setEntered] = useState<Partial<ChainForm>>({});
  // The order of the spreads matters: with { theme: 'A' } entered, the theme is 'A' while dueAt
  // still comes from newForm. Reversed, the defaults would cover what was typed.
  const form: ChainForm = { ...newForm(useOpenedAt(open)), ...entered };
  // Merges inside the updater, so two changes before the next render both survive.
  const change = (patch: Partial<ChainForm>) => setEntered((present) => ({ ...present, ...patch }));
  const { isSaving, message, save } = useSaving();
  // Theme and remarks alone count as work to protect; spaces, a changed mode or a ticked box do
  // not.
  useUnsavedWork(open && Boolean(form.theme.trim() || form.remarks.trim()));

  function publish() {
    // Ends silently, before any saving state or message.
    if (!classId || !form.theme.trim()) return;
    void save(async () => {
      // Splits off the fields that need converting; settings keeps the mode and the three
      // switches, which are sent as they are.
      const { theme, remarks, dueAt, ...settings } = form;
      // A datetime-local value carries no zone, so Date reads it in the browser's local time: noon
      // at UTC+8 is sent as 04:00 UTC. A cleared field gives an invalid date, on which toISOString
      // would throw a RangeError, hence the check before it is used.
      const due = new Date(dueAt);
      if (Number.isNaN(due.getTime())) throw new Error('请填写截止时间。');
      // Measured after trimming, because the trimmed text is what is sent. The limit leaves room
      // for the marker and one line break, so remarks of exactly this length fill the description
      // to its last character.
      if (remarks.trim().length > LONGEST_REMARKS) throw new Error(TOO_LONG);
      const created = await createCheckinTask({
        ...settings,
        classId,
        name: theme.trim(),
        description: [chainCheckinMarker, remarks.trim()].filter(Boolean).join('\n'),
        startsAt: new Date().toISOString(),
        dueAt: due.toISOString(),
        taskType: 'TASK',
        assignmentType: null,
        category: null,
        parentVisible: false,
        answerVisible: false,
        statesConfig: null,
        scopeClassIds: [],
      });
      // Publishing sends the version that the creation returned, so it is tried just for a draft
      // with a valid one. A task in another state is passed on as created.
      const isDraft = created.status === 'DRAFT' && hasValidVersion(created);
      const published = isDraft ? await changeCheckinTaskStatus(created.id, 'publish', created.version) : created;
      setEntered({});
      onClose();
      onCreated(published);
    }, '打卡创建失败');
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      title="新建打卡"
      description="先选择打卡方式，发布后会按当前有效班级名册生成学生记录。"
      onSubmit={publish}
      footer={
        <>
          {message && (
            <p role="alert" className="mr-auto self-center text-bad text-small">
              {message}
            </p>
          )}
          <Button variant="secondary" disabled={isSaving} onClick={onClose}>
            取消
          </Button>
          <Button type="submit" loading={isSaving} loadingText="发布中…" disabled={!form.theme.trim()}>
            发布打卡
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <fieldset>
          <legend className="mb-1 text-small">打卡方式</legend>
          {CHECKIN_MODES.map((mode) => (
            <Radio
              key={mode}
              name="chain-mode"
              checked={form.mode === mode}
              onChange={() => change({ mode })}
              className={classNames('w-full items-start! py-1')}
            >
              <span>
                <span className="block text-ink">{chainModeLabels[mode].label}</span>
                <span className="block text-note">{chainModeLabels[mode].hint}</span>
              </span>
            </Radio>
          ))}
        </fieldset>
        <Field label="打卡主题" required>
          <TextInput
            data-initial-focus
            data-unwatched
            value={form.theme}
            maxLength={LONGEST_TASK_NAME}
            placeholder={THEME_EXAMPLES[form.mode]}
            onChange={(event) => change({ theme: event.target.value })}
          />
        </Field>
        <Field label="补充说明（可选）">
          <LimitedTextarea
            data-unwatched
            value={form.remarks}
            maxLength={LONGEST_REMARKS}
            placeholder="填写规则、提交格式或备注"
            onValueChange={(remarks) => change({ remarks })}
          />
        </Field>
        <Field label="截止时间">
          <TextInput
            type="datetime-local"
            value={form.dueAt}
            min={localDateTimeAfterHours(0)}
            onChange={(event) => change({ dueAt: event.target.value })}
          />
        </Field>
        <div className="flex flex-wrap gap-x-5 gap-y-1">
          <Checkbox
            checked={form.notifyStudents}
            onChange={(event) => change({ notifyStudents: event.target.checked })}
          >
            发布后通知学生
          </Checkbox>
          <Checkbox
            checked={form.allowLateSubmission}
            onChange={(event) => change({ allowLateSubmission: event.target.checked })}
          >
            允许截止后迟交
          </Checkbox>
          <Checkbox checked={form.enableReview} onChange={(event) => change({ enableReview: event.target.checked })}>
            需要老师审核
          </Checkbox>
        </div>
        <p className="text-ink-3 text-note">
          发布时按当前有效班级名册初始化；归档、休学和已离班学生不会计入完成率，关系变化后以服务端最新名册为准。发布后可在右侧登记区查看并导出结果。
        </p>
      </div>
    </Dialog>
  );
}
