import { isRecord } from '#core/is-record.ts';
import { textOf, textOrNull } from '#core/request/text-of.ts';

const reminderStatuses = ['ACTIVE', 'SCHEDULED', 'EXPIRED', 'RETIRED'] as const;
export type ReminderStatus = (typeof reminderStatuses)[number];

interface ReminderReply {
  receivedAt: string | null;
  replyText: string | null;
  repliedAt: string | null;
  voiceRepliedAt: string | null;
}

export interface ReminderRecipient extends ReminderReply {
  studentId: string;
  studentName: string;
}

/** A reminder that the classroom display shows to some students. The single student and reply are those of the first. */
export interface DisplayPersonalReminder extends ReminderRecipient {
  id: string;
  classGroupId: string;
  studentIds: string[];
  studentNames: string[];
  recipientCount: number;
  receivedCount: number;
  repliedCount: number;
  voiceRepliedCount: number;
  recipients: ReminderRecipient[];
  content: string;
  status: ReminderStatus;
  expiresAt: string | null;
  scheduledAt: string | null;
  createdAt: string | null;
  version: number;
}

type Fields = Record<string, unknown>;

const textsOf = (value: unknown) =>
  (Array.isArray(value) ? value.filter((text) => textOf(text) !== '') : []) as string[];

const replyOf = (fields: Fields): ReminderReply => ({
  receivedAt: textOrNull(fields.receivedAt),
  replyText: textOrNull(fields.replyText),
  repliedAt: textOrNull(fields.repliedAt),
  voiceRepliedAt: textOrNull(fields.voiceRepliedAt),
});
const noReply = replyOf({});

function recipientOf(fields: unknown): ReminderRecipient[] {
  if (!isRecord(fields)) return [];
  const studentId = textOf(fields.studentId);
  const studentName = textOf(fields.studentName);
  return studentId && studentName ? [{ studentId, studentName, ...replyOf(fields) }] : [];
}

/** A reminder names its students in a list of their own, or as ids beside names, or as the only one. */
function recipientsOf(fields: Fields): ReminderRecipient[] {
  const listed = Array.isArray(fields.recipients) ? fields.recipients.flatMap(recipientOf) : [];
  if (listed.length > 0) return listed;
  const names = textsOf(fields.studentNames);
  const numbered = textsOf(fields.studentIds).map((studentId, index) => {
    const studentName = names[index] || (index === 0 && textOf(fields.studentName)) || '学生';
    return { studentId, studentName, ...(index === 0 ? replyOf(fields) : noReply) };
  });
  return numbered.length > 0 ? numbered : recipientOf(fields);
}

const countWith = (recipients: ReminderRecipient[], field: keyof ReminderReply) =>
  recipients.filter((recipient) => recipient[field]).length;

/** What a reminder says of its students, from their list. */
function summaryOf(recipients: ReminderRecipient[], first: ReminderRecipient) {
  return {
    ...first,
    recipients,
    studentIds: recipients.map(({ studentId }) => studentId),
    studentNames: recipients.map(({ studentName }) => studentName),
    recipientCount: recipients.length,
    receivedCount: countWith(recipients, 'receivedAt'),
    repliedCount: countWith(recipients, 'repliedAt'),
    voiceRepliedCount: countWith(recipients, 'voiceRepliedAt'),
  };
}

/** Null for what is no reminder. */
export function parseReminder(value: unknown): DisplayPersonalReminder | null {
  if (!isRecord(value)) return null;
  const id = textOf(value.id);
  const content = textOf(value.content);
  const status = reminderStatuses.find((known) => known === String(value.status ?? '').toUpperCase());
  const recipients = recipientsOf(value);
  const [first] = recipients;
  if (!id || !content || !status || !first) return null;
  const version = Number(value.version);
  return {
    ...summaryOf(recipients, first),
    id,
    classGroupId: textOf(value.classGroupId),
    content,
    status,
    expiresAt: textOrNull(value.expiresAt),
    scheduledAt: textOrNull(value.scheduledAt),
    createdAt: textOrNull(value.createdAt),
    version: Number.isSafeInteger(version) && version >= 1 ? version : 1,
  };
}

/** Entries of one reminder become one, with the students of all. */
export function parseReminders(value: unknown): DisplayPersonalReminder[] {
  const merged = new Map<string, DisplayPersonalReminder>();
  for (const reminder of Array.isArray(value) ? value.map(parseReminder) : []) {
    if (!reminder) continue;
    const first = merged.get(reminder.id);
    if (!first) {
      merged.set(reminder.id, reminder);
      continue;
    }
    const known = new Set(first.studentIds);
    const others = reminder.recipients.filter(({ studentId }) => !known.has(studentId) && known.add(studentId));
    const recipients = [...first.recipients, ...others];
    merged.set(reminder.id, { ...first, ...summaryOf(recipients, first) });
  }
  return [...merged.values()];
}

/** How a student has answered; of a whole reminder, the first one. */
export function reminderReplyLabel({ voiceRepliedAt, replyText, repliedAt, receivedAt }: ReminderReply): string {
  if (voiceRepliedAt) return '已语音回复';
  if (replyText || repliedAt) return '已文字回复';
  return receivedAt ? '已收到' : '待确认';
}

export interface ReminderReference {
  classId: string;
  reminderId: string;
  /** Who has answered. */
  studentId?: string;
}

/** The reminder that a notice speaks of. */
export function reminderReference(payload: unknown): ReminderReference | undefined {
  const idAt = (name: string) => {
    const id = isRecord(payload) ? textOf(payload[name]).trim() : '';
    return id.length <= 128 ? id : '';
  };
  const classId = idAt('classGroupId');
  const reminderId = idAt('reminderId');
  return classId && reminderId ? { classId, reminderId, studentId: idAt('studentId') || undefined } : undefined;
}
