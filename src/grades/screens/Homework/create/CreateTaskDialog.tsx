import { useQueryClient } from '@tanstack/react-query';
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useRef, useState } from 'react';
import { getDefaultTeacherSubject } from '#core/classes/teacher-subjects.ts';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { messageOf } from '#core/request/errors.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { distinctNames, useSubjects } from '#shell/subjects/use-subject-names.ts';
import { createCheckinTask } from '../../../client/checkin-tasks.ts';
import { trackHomeworkPublished } from '../../../client/published-homework.ts';
import {
  CHECKIN_MODES,
  type CheckinClass,
  type CheckinMode,
  LONGEST_DESCRIPTION,
  LONGEST_TASK_NAME,
} from '../../../contract/checkin.ts';
import { SUBMISSION_MODE_LABELS } from '../../../model/task-labels.ts';
import type { BoardMessage, Say } from '../../../parts/use-message.ts';
import { tasksKey } from '../board/use-class-tasks.ts';
import type { TaskBoardFraming } from '../framing.ts';
import { newTaskForm, refusalOf, type TaskForm, taskInputOf } from './task-form.ts';
import { useOpenedAt } from './use-opened-at.ts';
import { useTitlePrefix } from './use-title-prefix.ts';

/** Publishes homework or a task to one class or several. What is typed stays until it is published. */
export function CreateTaskDialog({
  framing,
  classes,
  classId,
  open,
  onClose,
  message,
  say,
}: {
  framing: TaskBoardFraming;
  /** Those whose tasks the teacher manages. */
  classes: readonly CheckinClass[];
  classId: string;
  open: boolean;
  onClose: () => void;
  message: BoardMessage | null;
  say: Say;
}) {
  const queries = useQueryClient();
  const { preview, session } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const { value: preferences } = usePreference(ownerId, 'personal.assignments');
  const [entered, setEntered] = useState<Partial<TaskForm>>({});
  const form = { ...newTaskForm(useOpenedAt(open)), ...entered };
  const change = (patch: Partial<TaskForm>) => setEntered((present) => ({ ...present, ...patch }));
  const [isPublishing, setPublishing] = useState(false);
  useUnsavedWork(open && Boolean(form.name.trim() || form.description.trim()));

  // Another class on the board is another scope.
  const [scope, setScope] = useState({ of: classId, ids: [classId] });
  const scopeIds = scope.of === classId ? scope.ids : [classId];
  const classIds = (scopeIds.length > 0 ? scopeIds : [classId]).filter(Boolean);

  const subjects = useSubjects();
  const subjectNames = distinctNames(subjects.data?.map(({ name }) => name) ?? []);
  const taught = session?.defaultSubject?.trim() || getDefaultTeacherSubject(ownerId)?.trim();
  const subject = [form.category, taught].find((name) => name && subjectNames.includes(name)) ?? subjectNames[0] ?? '';

  const hasPrefix = preferences.titlePrefix.enabled;
  const isPrefixed = hasPrefix && (form.prefixEnabled ?? true);
  const titlePrefix = useTitlePrefix(preferences.titlePrefix);
  const surroundings = { classIds, subject, prefix: isPrefixed ? titlePrefix : '', preferences };
  const isAssignment = form.taskType === 'ASSIGNMENT';

  async function publish() {
    const refusal = refusalOf(form, surroundings);
    if (refusal) return say('bad', refusal);
    setPublishing(true);
    say(null);
    try {
      const created = await createCheckinTask(taskInputOf(form, surroundings));
      trackHomeworkPublished(created, 'create');
      const count = classIds.length;
      say('good', count > 1 ? `作业已发布到 ${count} 个班级。` : '作业已发布，学生端现在可以查看。');
      setEntered({ category: subject, parentVisible: false, answerVisible: false, prefixEnabled: false });
      onClose();
      void queries.invalidateQueries({ queryKey: tasksKey(classId) });
    } catch (error) {
      say('bad', messageOf(error, '任务创建失败，请稍后重试'));
    } finally {
      setPublishing(false);
    }
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isPublishing}
      width="lg"
      title={framing.createTitle}
      description="填写内容后直接发布；发布后仍可撤回并重新发布。"
      onSubmit={publish}
      footer={
        <>
          {message?.tone === 'bad' && (
            <p role="alert" className="mr-auto self-center text-bad text-small">
              {message.text}
            </p>
          )}
          <Button variant="secondary" onClick={onClose}>
            取消
          </Button>
          <Button
            type="submit"
            loading={isPublishing}
            loadingText="发布中…"
            disabled={preview || (isAssignment && !subject)}
          >
            发布作业
          </Button>
        </>
      }
    >
      <div className="grid gap-x-6 gap-y-5 md:grid-cols-2">
        <Content form={form} change={change} framing={framing} categories={preferences.categories}>
          {hasPrefix && (
            <Checkbox
              aria-label="启用标题前缀"
              checked={isPrefixed}
              onChange={(event) => change({ prefixEnabled: event.target.checked })}
            >
              前缀{isPrefixed && ` ${titlePrefix}`}
            </Checkbox>
          )}
          {isPrefixed && (
            <p className="text-ink-3 text-note">
              发布时名称将为：{[titlePrefix, form.name.trim()].filter(Boolean).join(' · ')}
            </p>
          )}
        </Content>

        <section aria-label="发布设置" className="flex flex-col gap-3">
          <h3 className="font-semibold text-ink">发布设置</h3>
          <Choices label="发布范围">
            {classes.length === 0 && <p className="text-ink-3 text-small">暂无可发布班级</p>}
            {classes.map(({ id, name }) => (
              <Chip
                key={id}
                pressed={scopeIds.includes(id)}
                onClick={() => {
                  const ids = scopeIds.includes(id) ? scopeIds.filter((other) => other !== id) : [...scopeIds, id];
                  setScope({ of: classId, ids });
                }}
              >
                {name}
              </Chip>
            ))}
          </Choices>
          <Choices label="类型">
            <Segmented
              ariaLabel="作业或任务模式"
              size="sm"
              options={[
                { value: 'ASSIGNMENT', label: '作业模式' },
                { value: 'TASK', label: '任务模式' },
              ]}
              value={form.taskType}
              onChange={(taskType) => change({ taskType })}
            />
          </Choices>
          {isAssignment && (
            <Choices label="作业类型" hint="实体作业线下检查后登记，电子作业学生系统内提交。">
              <Segmented
                ariaLabel="作业类型"
                size="sm"
                options={[
                  { value: 'ENTITY', label: '实体作业' },
                  { value: 'ELECTRONIC', label: '电子作业' },
                ]}
                value={form.assignmentType}
                onChange={(assignmentType) =>
                  change({ assignmentType, ...(assignmentType === 'ENTITY' && { enableReview: false }) })
                }
              />
            </Choices>
          )}
          <div className="grid grid-cols-2 gap-3">
            <Field label="提交方式">
              <Select
                value={form.mode}
                disabled={!isAssignment}
                onChange={(event) => change({ mode: event.target.value as CheckinMode })}
              >
                {CHECKIN_MODES.map((mode) => (
                  <option key={mode} value={mode}>
                    {SUBMISSION_MODE_LABELS[mode]}
                  </option>
                ))}
              </Select>
            </Field>
            {isAssignment &&
              (subject ? (
                <Field label="科目">
                  <Select
                    aria-label="作业学科"
                    value={subject}
                    onChange={(event) => change({ category: event.target.value })}
                  >
                    {subjectNames.map((name) => (
                      <option key={name}>{name}</option>
                    ))}
                  </Select>
                </Field>
              ) : (
                <Choices label="科目">
                  <p className="text-small">
                    {subjects.isLoading
                      ? '正在读取学科列表…'
                      : subjects.isError
                        ? messageOf(subjects.error, '学科列表暂时无法读取')
                        : '暂无学科，请先在“设置 → 数据”中添加。'}
                  </p>
                </Choices>
              ))}
          </div>
          <Field label="定时发送">
            <TextInput
              type="datetime-local"
              value={form.startsAt}
              onChange={(event) => change({ startsAt: event.target.value })}
            />
          </Field>
          <Field label="截止时间">
            <TextInput
              type="datetime-local"
              value={form.dueAt}
              onChange={(event) => change({ dueAt: event.target.value })}
            />
          </Field>
          <SendSettings form={form} change={change} preferences={preferences} />
        </section>
      </div>
    </Dialog>
  );
}

type FormProps = { form: TaskForm; change: (patch: Partial<TaskForm>) => void };

function Content({
  form,
  change,
  framing,
  categories,
  children,
}: FormProps & { framing: TaskBoardFraming; categories: readonly string[]; children: ReactNode }) {
  const nameField = useRef<HTMLInputElement>(null);
  return (
    <section aria-label="内容编辑" className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-ink">内容编辑</h3>
        <p className="text-note">填写学生需要完成的内容和说明</p>
      </div>
      <Field label="名称" required>
        <TextInput
          ref={nameField}
          data-initial-focus
          value={form.name}
          maxLength={LONGEST_TASK_NAME - 20}
          placeholder={framing.namePlaceholder}
          onChange={(event) => change({ name: event.target.value })}
        />
      </Field>
      {categories.length > 0 && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
        <div role="group" aria-label="作业分类" className="-mt-1 flex flex-wrap gap-1">
          {categories.map((category) => (
            <Chip
              key={category}
              pressed={form.name.includes(category)}
              onClick={() => {
                if (!form.name.includes(category))
                  change({ name: [form.name.trim(), category].filter(Boolean).join(' ') });
                nameField.current?.focus();
              }}
            >
              {category}
            </Chip>
          ))}
        </div>
      )}
      {children}
      <Field label="说明">
        <Textarea
          value={form.description}
          maxLength={LONGEST_DESCRIPTION}
          placeholder="说明需要完成的内容，可补充要求、提交格式或评价标准"
          onChange={(event) => change({ description: event.target.value })}
          className="min-h-40!"
        />
      </Field>
    </section>
  );
}

/** Several controls under one label. */
function Choices({ label, hint, children }: { label: string; hint?: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
    <div role="group" aria-label={label}>
      <p className="mb-1 text-small">{label}</p>
      <div className="flex flex-wrap gap-1.5">{children}</div>
      {hint && <p className="mt-1 text-ink-3 text-note">{hint}</p>}
    </div>
  );
}

/** Seldom needed: closed whenever the dialog opens. */
function SendSettings({
  form,
  change,
  preferences,
}: FormProps & { preferences: { parentVisibleDefault: boolean; answerVisibleDefault: boolean } }) {
  const [isOpen, setOpen] = useState(false);
  const body = useId();
  const isAssignment = form.taskType === 'ASSIGNMENT';
  const toggle = (field: 'notifyStudents' | 'allowLateSubmission' | 'parentVisible' | 'answerVisible') => ({
    onChange: (checked: boolean) => change({ [field]: checked }),
  });
  return (
    <div className="rounded-control border border-line">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? body : undefined}
        onClick={() => setOpen(!isOpen)}
        className="flex h-control w-full items-center justify-between px-2.5 text-small"
      >
        发送设置
        <ChevronDown className={classNames('transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <div id={body} className="flex flex-col gap-2 border-line border-t p-2.5">
          {isAssignment ? (
            <Toggle
              label="推送学生端与家长端"
              note="开启后学生和家长可在端内看到作业内容。"
              checked={form.notifyStudents}
              {...toggle('notifyStudents')}
            />
          ) : (
            <Toggle
              label="提交时发送消息"
              note="任务提交后通知班级协作教师。"
              checked={form.notifyStudents}
              {...toggle('notifyStudents')}
            />
          )}
          {isAssignment && (
            <Toggle
              label="家长可见"
              note="默认值来自作业偏好，可在此逐作业调整。"
              checked={form.parentVisible ?? preferences.parentVisibleDefault}
              {...toggle('parentVisible')}
            />
          )}
          <Toggle
            label="答案可见"
            note="默认值来自作业偏好；参考答案附件功能待上线。"
            checked={form.answerVisible ?? preferences.answerVisibleDefault}
            {...toggle('answerVisible')}
          />
          {isAssignment && form.assignmentType === 'ELECTRONIC' && (
            <Toggle
              label="允许补交"
              note="截止时间后学生仍可提交，记录标注为补交。"
              checked={form.allowLateSubmission}
              {...toggle('allowLateSubmission')}
            />
          )}
        </div>
      )}
    </div>
  );
}

function Toggle({
  label,
  note,
  checked,
  onChange,
}: {
  label: string;
  note: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}) {
  return (
    <Checkbox checked={checked} onChange={(event) => onChange(event.target.checked)} className="items-start!">
      <span>
        <span className="block text-ink text-small">{label}</span>
        <span className="block text-note">{note}</span>
      </span>
    </Checkbox>
  );
}
