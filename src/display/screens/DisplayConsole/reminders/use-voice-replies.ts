/*
 * Fetches a voice reply when asked and keeps it as an object URL under its reminder's id. Such
 * URLs hold their data until revoked, so unmounting aborts a running fetch and revokes what was
 * made.
 */
import { useEffect, useRef, useState } from 'react';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import type { DisplayPersonalReminder } from '#shell/notifications/reminders/reminder.ts';
import { fetchReminderVoiceReply } from '#shell/notifications/reminders/reminder-client.ts';

/** One voice is heard for each reminder. */
export const firstSpeaker = ({ recipients }: DisplayPersonalReminder) =>
  recipients.find(({ voiceRepliedAt }) => voiceRepliedAt !== null);

/** A voice comes when somebody wants to hear it, one at a time, and stays as long as the panel. */
export function useVoiceReplies(setError: (text: string) => void) {
  const [addresses, setAddresses] = useState<Readonly<Record<string, string>>>({});
  const [loadingId, setLoadingId] = useState<string | null>(null);
  const lifetime = useRef<{ ended: AbortController; made: string[] }>(null);

  useEffect(() => {
    // Made anew on each mount, because an aborted controller cannot be used again.
    const life = { ended: new AbortController(), made: [] as string[] };
    lifetime.current = life;
    return () => {
      life.ended.abort();
      for (const address of life.made) URL.revokeObjectURL(address);
    };
  }, []);

  async function play(reminder: DisplayPersonalReminder) {
    const life = lifetime.current;
    const { id } = reminder;
    // One fetch at a time, and none for a voice already loaded.
    if (!life || addresses[id] || loadingId) return;
    setError('');
    setLoadingId(id);
    try {
      const sound = await fetchReminderVoiceReply(id, life.ended.signal, firstSpeaker(reminder)?.studentId);
      // The cleanup may have run during the fetch, and an address made after it would never be
      // revoked.
      if (life.ended.signal.aborted) return;
      const address = URL.createObjectURL(sound);
      life.made.push(address);
      setAddresses((present) => ({ ...present, [id]: address }));
    } catch (error) {
      if (!isAbortError(error)) setError(messageOf(error, '语音回复读取失败，请稍后重试。'));
    } finally {
      setLoadingId(null);
    }
  }

  return { addresses, loadingId, play };
}
