/*
 * Talks to the service for personal reminders on the classroom display: listing, creating and
 * retiring them, and fetching a voice reply. Reminder answers pass through the parsers of the
 * reminder module, so callers get checked objects instead of raw JSON. Voice goes through a
 * separate client that returns a file.
 */
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient, createFileClient } from '#core/request/data-client.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import { type DisplayPersonalReminder, parseReminder, parseReminders } from './reminder.ts';

/**
 * Ids are encoded so that a slash or question mark in one can't change the path.
 */
const classPath = (classId: string) => `${DAILY_WORK}/classes/${encodeURIComponent(classId)}/personal-reminders`;
const reminderPath = (id: string) => `${DAILY_WORK}/personal-reminders/${encodeURIComponent(id)}`;

/**
 * Shared by both clients, and the name is used again for the error of an empty recording.
 */
const words = {
  name: 'DisplayPersonalReminderApiError',
  unreachable: '暂时无法连接大屏个人提醒服务，请稍后重试。',
};
// Whoever calls shows what failed.
const displayReminderRequest = createDataClient('大屏个人提醒服务暂时不可用', () => {}, words);
const readVoice = createFileClient('语音回复读取失败，请稍后重试', () => {}, words);

export async function listDisplayPersonalReminders(
  classId: string,
  includeInactive = true,
  signal?: AbortSignal,
): Promise<DisplayPersonalReminder[]> {
  const query = includeInactive ? '?includeInactive=true' : '';
  return parseReminders(await displayReminderRequest(classPath(classId) + query, { signal }));
}

interface ReminderDraft {
  studentIds: readonly string[];
  content: string;
  expiresHours: number;
  /** An instant; null for at once. */
  scheduledAt: string | null;
}

/**
 * The key comes from the caller, who can repeat it when sending the same draft again. Null means
 * that the answer held no readable reminder, not that the request failed: a failed request
 * rejects.
 */
export async function createDisplayPersonalReminder(
  classId: string,
  draft: ReminderDraft,
  idempotencyKey: string,
): Promise<DisplayPersonalReminder | null> {
  const headers = { 'Idempotency-Key': idempotencyKey };
  const init = { method: 'POST', headers, body: JSON.stringify(draft) };
  return parseReminder(await displayReminderRequest(classPath(classId), init));
}

export function retireDisplayPersonalReminder(id: string): Promise<unknown> {
  return displayReminderRequest(`${reminderPath(id)}/retire`, { method: 'POST', body: '{}' });
}

/** What the student has said; without one, the first who has spoken. */
export async function fetchReminderVoiceReply(id: string, signal?: AbortSignal, studentId?: string): Promise<Blob> {
  // Without a student the parameter is left out altogether.
  const query = studentId ? `?${new URLSearchParams({ studentId })}` : '';
  const { file } = await readVoice(`${reminderPath(id)}/voice${query}`, { headers: { Accept: 'audio/*' }, signal });
  // A recording of zero bytes is treated as a failure, so the caller gets a message instead of a
  // silent player.
  if (file.size < 1) throw new KelvoApiError({ message: '语音回复内容为空，请稍后重试' }, null, words.name);
  return file;
}
