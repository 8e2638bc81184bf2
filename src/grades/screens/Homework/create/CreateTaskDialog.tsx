/*
 * Holds the state of the publishing form and sends it off. Only the fields that were touched are
 * stored; each render lays them over a set of defaults, and both columns of the dialog work on
 * that merged form through one change function. The subject, the title prefix and the chosen
 * classes are worked out beside the form and go together to refusalOf, which can stop the
 * publishing, and then to taskInputOf, which builds the request. Once the task is created, the
 * entered values are replaced, the dialog closes and the task list of the board's class is marked
 * as out of date.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { createCheckinTask } from '../../../client/checkin-tasks.ts';
import { trackHomeworkPublished } from '../../../client/published-homework.ts';
import type { CheckinClass } from '../../../contract/checkin.ts';
import { tasksKey } from '../../../parts/use-class-task-list.ts';
import type { BoardMessage, Say } from '../../../parts/use-message.ts';
import type { TaskBoardFraming } from '../framing.ts';
import { PublishSettings } from './PublishSettings.tsx';
import { TaskContent } from './TaskContent.tsx';
import { newTaskForm, refusalOf, type TaskForm, taskInputOf } from './task-form.ts';
import { useOpenedAt } from './use-opened-at.ts';
import { useTaskSubject } from './use-task-subject.ts';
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
  /**
   * One of bad tone is shown in the footer of the dialog; other tones are not shown here.
   */
  message: BoardMessage | null;
  say: Say;
}) {
  const queries = useQueryClient();
  const { session } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const { value: preferences } = usePreference(ownerId, 'personal.assignments');
  // Partial, so that an untouched field follows its default: reopening the dialog moves the
  // suggested times forward, while a time that was typed stays as it is.
  const [entered, setEntered] = useState<Partial<TaskForm>>({});
  const form = { ...newTaskForm(useOpenedAt(open)), ...entered };
  // Merges into the latest state, not the rendered one, so two patches within one event both
  // survive.
  const change = (patch: Partial<TaskForm>) => setEntered((present) => ({ ...present, ...patch }));
  const { isSaving: isPublishing, save } = useSaving({ say: (failure) => say('bad', failure) });
  // Only a name or description with more than blanks counts as work; a changed time, class or
  // switch does not.
  useUnsavedWork(open && Boolean(form.name.trim() || form.description.trim()));

  // Another class on the board is another scope.
  const [scope, setScope] = useState({ of: classId, ids: [classId] });
  // A choice counts only for the class it was made on. If it was made on 'a' and the board now
  // shows 'b', the scope is ['b'] at once, with no effect needed to reset the state.
  const scopeIds = scope.of === classId ? scope.ids : [classId];
  // The board's class stands in when no chip is pressed: [] becomes [classId]. Without a classId
  // the filter leaves an empty list, which refusalOf turns away.
  const classIds = (scopeIds.length > 0 ? scopeIds : [classId]).filter(Boolean);

  const subject = useTaskSubject(form.category);
  const hasPrefix = preferences.titlePrefix.enabled;
  // Unset counts as on, but only while the preference allows prefixes at all; the checkbox is not
  // even shown otherwise.
  const isPrefixed = hasPrefix && (form.prefixEnabled ?? true);
  // Follows the first class, the same one that taskInputOf makes the task's own class.
  const titlePrefix = useTitlePrefix(preferences.titlePrefix, classIds[0]);
  // One object for both the check and the request, so that what is sent is what was checked.
  const surroundings = { classIds, subject: subject.name, prefix: isPrefixed ? titlePrefix : '', preferences };

  async function publish() {
    // Comes before save, so a refused form starts no request and keeps everything typed.
    const refusal = refusalOf(form, surroundings);
    if (refusal) return say('bad', refusal);
    await save(async () => {
      say(null);
      const created = await createCheckinTask(taskInputOf(form, surroundings));
      trackHomeworkPublished(created, 'create');
      const count = classIds.length;
      say('good', count > 1 ? `作业已发布到 ${count} 个班级。` : '作业已发布，学生端现在可以查看。');
      // Replaces the entered values instead of merging into them: name, description and times
      // return to their defaults, while the subject just used stays chosen for the next task.
      setEntered({ category: subject.name, parentVisible: false, answerVisible: false, prefixEnabled: false });
      onClose();
      // Not awaited, so closing the dialog does not wait for the list to load again.
      void queries.invalidateQueries({ queryKey: tasksKey(classId) });
    }, '任务创建失败，请稍后重试');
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
            disabled={isDemoBuild || (form.taskType === 'ASSIGNMENT' && !subject.name)}
          >
            发布作业
          </Button>
        </>
      }
    >
      <div className="grid gap-x-6 gap-y-5 md:grid-cols-2">
        <TaskContent form={form} change={change} framing={framing} categories={preferences.categories}>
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
        </TaskContent>

        <PublishSettings
          form={form}
          change={change}
          classes={classes}
          scopeIds={scopeIds}
          onScopeChange={(ids) => setScope({ of: classId, ids })}
          subject={subject}
          preferences={preferences}
        />
      </div>
    </Dialog>
  );
}
