import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { listClassStudents } from '#roster/client/students.ts';
import {
  createDisplayPersonalReminder,
  listDisplayPersonalReminders,
  retireDisplayPersonalReminder,
} from '#shell/notifications/reminders/reminder-client.ts';
import { shortMoment } from '../../../model/short-moment.ts';
import { PanelMessages, usePanelMessages } from '../publishing/PanelMessages.tsx';
import { PublishingClassSelect } from '../publishing/PublishingClassSelect.tsx';
import { usePublishingClass } from '../publishing/use-publishing-class.ts';
import { RecipientPicker } from './RecipientPicker.tsx';
import { ReminderContent } from './ReminderContent.tsx';
import { ReminderList } from './ReminderList.tsx';
import { SendTime } from './SendTime.tsx';
import { useSendTime } from './use-send-time.ts';
import { useVoiceReplies } from './use-voice-replies.ts';

const CLASS_REMINDERS = 'class-reminders';

/** In hours. */
const EXPIRIES = [
  { value: 12, label: '12 小时' },
  { value: 24, label: '1 天' },
  { value: 72, label: '3 天' },
  { value: 168, label: '7 天' },
];

async function readClass(classId: string, signal: AbortSignal) {
  const [students, reminders] = await Promise.all([
    listClassStudents(classId, signal),
    listDisplayPersonalReminders(classId, true, signal),
  ]);
  return { students, reminders };
}

/** One reminder for several students, which each of them confirms and answers on the classroom display. */
export function PersonalReminderPanel() {
  const publishingClass = usePublishingClass();
  const { classId, failure } = publishingClass;
  const messages = usePanelMessages();
  const load = useLoad([CLASS_REMINDERS, classId], (signal) => readClass(classId, signal), classId !== '');
  const { students, reminders = [] } = load.data ?? {};
  const queries = useQueryClient();
  const [searches, setSearches] = useState(0);
  const [chosenIds, setChosenIds] = useState<readonly string[]>([]);
  const [content, setContent] = useState('');
  const [expiresHours, setExpiresHours] = useState(24);
  const sending = useSendTime(classId || null);
  const { isSaving: isSending, save } = useSaving({ say: messages.setError });
  const retiring = useSaving({ say: messages.setError });
  const [retiringId, setRetiringId] = useState<string | null>(null);
  const voices = useVoiceReplies(messages.setError);

  // Whoever isn't in the class (any more) is no recipient.
  const recipientIds = chosenIds.filter((id) => students?.some((student) => student.id === id));
  if (load.data && recipientIds.length < chosenIds.length) setChosenIds(recipientIds);

  /** Of the class that is shown by then. */
  async function readAgain() {
    setSearches((count) => count + 1);
    await queries.invalidateQueries({ queryKey: [CLASS_REMINDERS] });
  }

  async function send() {
    const scheduledAt = sending.mode === 'NOW' || !sending.time ? null : new Date(sending.time).toISOString();
    if (sending.mode === 'BREAK' && !scheduledAt) {
      return messages.setError('当前课表没有可安排的课间，请先完善节次时间。');
    }
    if (sending.mode === 'SCHEDULED' && !scheduledAt) return messages.setError('请选择发送时间。');
    await save(async () => {
      messages.clear();
      const draft = { studentIds: recipientIds, content: content.trim(), expiresHours, scheduledAt };
      await createDisplayPersonalReminder(classId, draft, randomUuidV4());
      setContent('');
      setChosenIds([]);
      sending.reset();
      const outcome = scheduledAt ? `已安排于 ${shortMoment(scheduledAt)}` : '已发送';
      messages.setNotice(`${outcome}给 ${recipientIds.length} 名学生，大屏会在发送时间后显示。`);
      await readAgain();
    }, '个人提醒发布失败，请稍后重试。');
  }

  const retire = (id: string) =>
    retiring.save(async () => {
      setRetiringId(id);
      messages.setError('');
      await retireDisplayPersonalReminder(id);
      messages.setNotice('个人提醒已停用。');
      await readAgain();
    }, '个人提醒停用失败，请稍后重试。');

  const loadFailure = load.error ? messageOf(load.error, '暂时无法读取个人提醒。') : '';
  return (
    <>
      <div className="flex flex-col gap-4">
        <PublishingClassSelect publishingClass={publishingClass} onChange={() => messages.setError('')} />
        <fieldset disabled={isSending} className="flex min-w-0 flex-col gap-4">
          <RecipientPicker
            key={`${classId}-${searches}`}
            students={students}
            chosenIds={recipientIds}
            onChange={setChosenIds}
          />
          <ReminderContent
            content={content}
            onChange={setContent}
            onPresetSaved={() => messages.setNotice('已保存为自定义预设。')}
          />
          <SendTime sending={sending} />
          <Field label="有效期">
            <Select
              value={expiresHours}
              onChange={({ target }) => setExpiresHours(Number(target.value))}
              className="w-36"
            >
              {EXPIRIES.map(({ value, label }) => (
                <option key={value} value={value}>
                  {label}
                </option>
              ))}
            </Select>
          </Field>
        </fieldset>
        <div className="sticky -bottom-1 z-1 -mx-6 flex flex-col gap-3 border-line border-t bg-sheet px-6 pt-3 pb-1 max-md:-mx-4 max-md:px-4">
          <PanelMessages error={messages.error || failure || loadFailure} notice={messages.notice} />
          <Button
            className="self-end"
            loading={isSending}
            loadingText="正在发布…"
            disabled={!classId || recipientIds.length === 0 || content.trim() === ''}
            onClick={send}
          >
            合并发布（{recipientIds.length} 人）
          </Button>
        </div>
      </div>
      <section aria-label="提醒与回复" className="-mx-6 mt-5 border-line border-t px-6 pt-4 max-md:-mx-4 max-md:px-4">
        <h3 className="font-semibold text-ink text-lead">
          提醒与回复{' '}
          <span className="font-normal text-ink-3 text-note">{load.data ? reminders.length : '—'} 条消息</span>
        </h3>
        {reminders.length > 0 ? (
          <ReminderList
            reminders={reminders}
            voices={voices}
            retiringId={retiring.isSaving ? retiringId : null}
            onRetire={retire}
          />
        ) : load.isError ? (
          <Button variant="secondary" size="sm" className="mt-2" onClick={() => load.refetch()}>
            重试
          </Button>
        ) : (
          <p className="py-2 text-small empty:hidden">
            {load.data ? '当前没有个人提醒。' : load.isLoading && '正在读取个人提醒…'}
          </p>
        )}
      </section>
    </>
  );
}
