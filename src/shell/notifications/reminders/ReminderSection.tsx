/*
 * Shows one student's answer to a personal reminder, with the reminder's content and any text or
 * voice reply. It loads the list of the class, picks the reminder by id and then the student
 * within it. The student found there decides which voice reply the hook below may fetch, and a
 * click on the button starts that fetch. Once the sound has an object URL, an audio player takes
 * the button's place. Failures of either load end up in one alert line.
 */
import { AtSign, Volume2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { type ReminderReference, reminderReplyLabel } from './reminder.ts';
import { fetchReminderVoiceReply, listDisplayPersonalReminders } from './reminder-client.ts';

/** How the student of a notice has answered the reminder on the classroom display. */
export function ReminderSection({ classId, reminderId, studentId }: ReminderReference) {
  // Inactive reminders are asked for too, since a notice can outlive the active time of its
  // reminder. A reminder missing from the list becomes null, which sets it apart from the
  // undefined of a load that has not finished.
  const load = useLoad(['display-reminder', classId, reminderId], async (signal) => {
    const reminders = await listDisplayPersonalReminders(classId, true, signal);
    return reminders.find(({ id }) => id === reminderId) ?? null;
  });
  const reminder = load.data;
  // Without a matching student the reminder itself stands in: it carries the name and reply fields
  // of its first recipient. While there is no reminder this stays empty.
  const student = reminder?.recipients.find((recipient) => recipient.studentId === studentId) ?? reminder;
  // Hooks must run on every render, so this is called even before the student is known.
  const voice = useVoiceReply(reminderId, student?.studentId);
  // One message at most is shown, and a failed list comes first. The strict comparison with null
  // keeps the "no longer exists" text away while the list is still loading.
  let error = '';
  if (load.isError) error = messageOf(load.error, '个人提醒详情读取失败，请稍后重试。');
  else if (reminder === null) error = '这条个人提醒已不存在或已被清理。';
  else if (voice.load.isError) error = messageOf(voice.load.error, '语音回复读取失败，请稍后重试。');

  // A voice reply shows either the button or the player, depending on whether there is an address
  // yet. The button is disabled during a fetch, and after a failure it can be pressed again.
  return (
    <>
      <section
        aria-label="个人提醒详情"
        className="flex w-full flex-col items-start gap-2 rounded-control border border-warn/45 bg-warn-soft px-4 py-3"
      >
        {load.isPending ? (
          <p role="status" className="flex items-center gap-2 text-small">
            <Spinner />
            正在读取个人提醒详情…
          </p>
        ) : null}
        {reminder && student ? (
          <>
            <p className="flex flex-wrap items-center gap-2 text-small text-warn">
              <Tag club className="gap-0.5 bg-sheet!">
                <AtSign aria-hidden="true" className="size-3" />
                {student.studentName}
              </Tag>
              {reminderReplyLabel(student)}
            </p>
            <p className="whitespace-pre-line text-ink">{reminder.content}</p>
            {student.replyText ? <p className="whitespace-pre-line text-ink">文字回复：{student.replyText}</p> : null}
            {student.voiceRepliedAt && voice.address ? (
              // biome-ignore lint/a11y/useMediaCaption: nobody writes down what a student says
              <audio
                controls
                preload="none"
                src={voice.address}
                aria-label={`${student.studentName}的语音回复`}
                className="w-full"
              />
            ) : null}
            {student.voiceRepliedAt && !voice.address ? (
              <Button
                variant="secondary"
                size="sm"
                disabled={voice.load.isFetching}
                onClick={() => voice.load.refetch()}
              >
                {voice.load.isFetching ? '正在加载语音…' : '播放语音回复'}
              </Button>
            ) : null}
          </>
        ) : null}
        {error ? (
          <p role="alert" className="text-bad text-small">
            {error}
          </p>
        ) : null}
      </section>
      {student?.voiceRepliedAt ? (
        <p className="flex items-center gap-1.5 text-ink-3 text-note">
          <Volume2 aria-hidden="true" className="size-3.5" />
          语音回复仅在点击播放后读取，不会自动播放。
        </p>
      ) : null}
    </>
  );
}

/** The sound comes when somebody wants to hear it, and goes with the dialog. */
function useVoiceReply(reminderId: string, studentId: string | undefined) {
  // Both ids are in the key, so the sound of one student is not taken for that of another.
  const load = useLoad(
    ['reminder-voice', reminderId, studentId],
    (signal) => fetchReminderVoiceReply(reminderId, signal, studentId),
    false,
  );
  const sound = load.data;
  // Empty until the effect has made a URL, which is what keeps the button on screen.
  const [address, setAddress] = useState('');
  useEffect(() => {
    if (!sound) return;
    const made = URL.createObjectURL(sound);
    setAddress(made);
    // An object URL holds its blob in memory until it is revoked. This cleanup runs when another
    // sound arrives and when the component unmounts.
    return () => URL.revokeObjectURL(made);
  }, [sound]);
  return { address, load };
}
