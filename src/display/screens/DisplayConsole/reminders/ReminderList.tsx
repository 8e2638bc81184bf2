/*
 * Shows reminders with their state, counts, written replies and voice reply, and lets an active
 * one be stopped. No state is held here: the id being retired and the loaded voices come from the
 * caller, and clicks go back through onRetire and play. VoiceReply moves from a play button to a
 * loading one, and then to an audio player once play has stored an address under the reminder's
 * id.
 */
import { Button } from '#core/kit/Button.tsx';
import type { DisplayPersonalReminder } from '#shell/notifications/reminders/reminder.ts';
import { shortMoment } from '../../../model/short-moment.ts';
import { firstSpeaker, type useVoiceReplies } from './use-voice-replies.ts';

function statusWord({ status, scheduledAt }: DisplayPersonalReminder): string {
  if (status === 'ACTIVE') return '展示中';
  // The filter drops an empty moment, so the word then stands alone without a trailing dot.
  if (status === 'SCHEDULED') return ['待发送', shortMoment(scheduledAt)].filter(Boolean).join(' · ');
  // Any status besides the three named ones reads as stopped.
  return status === 'EXPIRED' ? '已过期' : '已停用';
}

/** How far a reminder has got, its state first. */
function factsOf(reminder: DisplayPersonalReminder): string[] {
  // An empty string marks a fact that does not apply and is filtered out. With 5 recipients, 3
  // received and no voice replies, the list has "3/5 人已收到" but no voice entry, whereas a count of
  // 0 written replies is still shown.
  const { recipientCount, receivedCount, repliedCount, voiceRepliedCount, expiresAt } = reminder;
  return [
    `${receivedCount}/${recipientCount} 人已收到`,
    `${repliedCount}/${recipientCount} 人已文字回复`,
    voiceRepliedCount > 0 ? `${voiceRepliedCount}/${recipientCount} 人已语音回复` : '',
    expiresAt ? `${shortMoment(expiresAt)} 到期` : '',
  ].filter(Boolean);
}

export function ReminderList({
  reminders,
  voices,
  retiringId,
  onRetire,
}: {
  reminders: readonly DisplayPersonalReminder[];
  voices: ReturnType<typeof useVoiceReplies>;
  retiringId: string | null;
  onRetire: (id: string) => void;
}) {
  return (
    <ul className="divide-y divide-line">
      {reminders.map((reminder) => {
        const { id, status, studentNames, content, recipients } = reminder;
        // Decides the highlight and the stop button, so a scheduled reminder gets neither.
        const isActive = status === 'ACTIVE';
        return (
          <li key={id} className="flex flex-wrap items-start gap-x-3 gap-y-2 py-2.5">
            <div className="min-w-0 flex-1 basis-60">
              <p className={isActive ? 'whitespace-pre-wrap break-words text-ink' : 'whitespace-pre-wrap break-words'}>
                <span className="font-semibold">{studentNames.join('、')}</span>：{content}
              </p>
              <p className="text-note">
                <span className={isActive ? 'font-semibold text-good' : undefined}>{statusWord(reminder)}</span>
                {factsOf(reminder).map((fact) => ` · ${fact}`)}
              </p>
              {recipients.map(({ studentId, studentName, replyText }) =>
                replyText ? (
                  <p key={studentId} className="whitespace-pre-wrap break-words text-small">
                    {studentName}：{replyText}
                  </p>
                ) : null,
              )}
              <VoiceReply reminder={reminder} voices={voices} />
            </div>
            {isActive ? (
              <Button
                once
                variant="secondary"
                size="sm"
                loading={retiringId === id}
                loadingText="停用中…"
                disabled={retiringId !== null && retiringId !== id}
                onClick={() => onRetire(id)}
              >
                停用
              </Button>
            ) : null}
          </li>
        );
      })}
    </ul>
  );
}

/**
 * Draws nothing until a recipient has replied by voice. Both the label and the sound fetched by
 * play go by firstSpeaker, so the name matches the voice that is heard.
 */
function VoiceReply({
  reminder,
  voices: { addresses, loadingId, play },
}: {
  reminder: DisplayPersonalReminder;
  voices: ReturnType<typeof useVoiceReplies>;
}) {
  const speaker = firstSpeaker(reminder);
  if (!speaker) return null;
  // Once there, the address stays for as long as the hook that made it is mounted, so hearing the
  // voice again needs no second call to play.
  const address = addresses[reminder.id];
  if (address) {
    return (
      // biome-ignore lint/a11y/useMediaCaption: nobody writes down what a student says
      <audio
        controls
        preload="none"
        src={address}
        aria-label={`${speaker.studentName}的语音回复`}
        className="mt-1 h-control w-full max-w-80"
      />
    );
  }
  // While another reminder's voice loads this button is disabled, as play would ignore the click
  // anyway.
  const isLoading = loadingId === reminder.id;
  return (
    <Button
      variant="secondary"
      size="sm"
      loading={isLoading}
      loadingText="正在加载语音…"
      disabled={loadingId !== null && !isLoading}
      onClick={() => play(reminder)}
      className="mt-1"
    >
      播放语音回复
    </Button>
  );
}
