import { isRecord } from '#core/is-record.ts';
import { isAbortError, parseErrorEnvelope } from '#core/request/errors.ts';
import { apiFetch, contextHeaders, readJson } from '#core/request/transport.ts';
import { type DisplayPersonalReminder, parseReminder, parseReminders } from './reminder.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

const classPath = (classId: string) => `${DAILY_WORK}/classes/${encodeURIComponent(classId)}/personal-reminders`;
const reminderPath = (id: string) => `${DAILY_WORK}/personal-reminders/${encodeURIComponent(id)}`;

/** Its message is meant for people. Nothing else shows it: whoever calls does. */
export class DisplayPersonalReminderApiError extends Error {
  override readonly name = 'DisplayPersonalReminderApiError';
  /** Null when no answer came. */
  readonly status: number | null;
  readonly code: string | null;

  constructor(message: string, status: number | null = null, code: string | null = null) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

async function reach<Answer>(work: Promise<Answer>): Promise<Answer> {
  try {
    return await work;
  } catch (error) {
    if (isAbortError(error)) throw error;
    throw new DisplayPersonalReminderApiError('暂时无法连接大屏个人提醒服务，请稍后重试。');
  }
}

function refuse(response: Response, body: unknown, fallbackMessage: string): never {
  const { message, code } = parseErrorEnvelope(response, body, fallbackMessage);
  throw new DisplayPersonalReminderApiError(message, response.status, code);
}

async function displayReminderRequest(path: string, init: RequestInit = {}): Promise<unknown> {
  const headers = new Headers({ Accept: 'application/json', ...contextHeaders() });
  if (init.body) headers.set('Content-Type', 'application/json');
  for (const [name, value] of new Headers(init.headers)) headers.set(name, value);
  const response = await reach(apiFetch(path, { credentials: 'include', cache: 'no-store', ...init, headers }));
  const body = await reach(readJson(response));
  if (!response.ok || !isRecord(body) || body.ok !== true) refuse(response, body, '大屏个人提醒服务暂时不可用');
  return body.data;
}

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
  const headers = { Accept: 'audio/*', ...contextHeaders() };
  const init: RequestInit = { credentials: 'include', cache: 'no-store', headers, signal };
  const query = studentId ? `?${new URLSearchParams({ studentId })}` : '';
  const response = await reach(apiFetch(`${reminderPath(id)}/voice${query}`, init));
  if (!response.ok) refuse(response, await reach(readJson(response)), '语音回复读取失败，请稍后重试');
  const sound = await reach(response.blob());
  if (sound.size < 1) throw new DisplayPersonalReminderApiError('语音回复内容为空，请稍后重试');
  return sound;
}
