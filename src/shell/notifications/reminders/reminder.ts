/*
 * Reads reminders and their students' replies from unknown data into one uniform shape. A schema
 * checks the fields, then the students are gathered from whichever of three layouts was sent, and
 * lists and counts are derived from them. Entries with the same id are merged afterwards by
 * running that last step again over the joined students. The two remaining functions label a reply
 * and pull the ids of a reminder out of a notice payload.
 */
import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';
import { textOrEmpty, textOrNull, wholeVersion } from '#core/request/answer-fields.ts';
import { listOrEmpty } from '#core/request/answer-rows.ts';
import { textOf } from '#core/request/text-of.ts';

const reminderStatuses = ['ACTIVE', 'SCHEDULED', 'EXPIRED', 'RETIRED'] as const;
export type ReminderStatus = (typeof reminderStatuses)[number];

/**
 * Required text: an empty string fails just as a missing value does.
 */
const filled = z.string().check(z.minLength(1));
const reply = z.object({
  receivedAt: textOrNull,
  replyText: textOrNull,
  repliedAt: textOrNull,
  voiceRepliedAt: textOrNull,
});
type ReminderReply = z.output<typeof reply>;
/**
 * Parsed once when the module loads, so each reply field has to accept being absent, or the import
 * itself would throw.
 */
const noReply = z.parse(reply, {});

const recipient = z.extend(reply, { studentId: filled, studentName: filled });
export type ReminderRecipient = z.output<typeof recipient>;

/**
 * Id, content and status are required, and a bad one refuses the whole reminder. Status is
 * uppercased first, so "active" is accepted while "DONE" is not. An unusable version reads as 1.
 */
const reminder = z.extend(reply, {
  id: filled,
  classGroupId: textOrEmpty,
  content: filled,
  status: z.pipe(
    z.transform((status) => String(status).toUpperCase()),
    z.enum(reminderStatuses),
  ),
  expiresAt: textOrNull,
  scheduledAt: textOrNull,
  createdAt: textOrNull,
  version: z.catch(wholeVersion, 1),
  // Its students: in a list of their own, or as ids beside names, or as the only one.
  recipients: listOrEmpty(recipient),
  studentIds: listOrEmpty(filled),
  studentNames: listOrEmpty(filled),
  studentId: textOrEmpty,
  studentName: textOrEmpty,
});
type Reminder = z.output<typeof reminder>;

/** A reminder that the classroom display shows to some students. The single student and reply are those of the first. */
export interface DisplayPersonalReminder extends Reminder {
  /**
   * The counts come from the recipients, so they must be worked out anew whenever that list
   * changes.
   */
  recipientCount: number;
  receivedCount: number;
  repliedCount: number;
  voiceRepliedCount: number;
}

/**
 * The layouts are tried in order: full recipients, then ids with names, then the single student.
 * The result is empty when none of them names anybody.
 */
function recipientsOf({ recipients, studentIds, studentNames, ...only }: Reminder): ReminderRecipient[] {
  if (recipients.length > 0) return recipients;
  const { studentId, studentName } = only;
  // A single student needs both id and name. The parse also strips the reminder's other fields,
  // leaving only those of a recipient.
  if (studentIds.length === 0) return studentId && studentName ? [z.parse(recipient, only)] : [];
  // Names pair with ids by position, so ids a and b with the one name 甲 give 甲 and 学生. The reply
  // of the reminder goes to the first student and the others start with none.
  return studentIds.map((id, index) => ({
    ...(index === 0 ? z.parse(reply, only) : noReply),
    studentId: id,
    studentName: studentNames[index] || (index === 0 && studentName) || '学生',
  }));
}

/**
 * Null and empty values both count as no reply.
 */
const countWith = (recipients: ReminderRecipient[], field: keyof ReminderReply) =>
  recipients.filter((recipient) => recipient[field]).length;

/** What a reminder says of its students, from their list. */
function summaryOf(recipients: ReminderRecipient[], first: ReminderRecipient) {
  // The spread puts the first student's id, name and reply on the top level, where code that
  // handles a single student can read them.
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
  const { data } = z.safeParse(reminder, value);
  const recipients = data ? recipientsOf(data) : [];
  const [first] = recipients;
  // A reminder that passes the schema but has no students is refused as well, so every result has
  // at least one recipient.
  return data && first ? { ...data, ...summaryOf(recipients, first) } : null;
}

/** Entries of one reminder become one, with the students of all. */
export function parseReminders(value: unknown): DisplayPersonalReminder[] {
  // A Map keeps the place of a key when its value is replaced, so merged reminders stay where they
  // first appeared.
  const merged = new Map<string, DisplayPersonalReminder>();
  for (const reminder of Array.isArray(value) ? value.map(parseReminder) : []) {
    if (!reminder) continue;
    const first = merged.get(reminder.id);
    if (!first) {
      merged.set(reminder.id, reminder);
      continue;
    }
    const known = new Set(first.studentIds);
    // Set.add returns the set, which is truthy, so a new student is kept and remembered in one
    // step. That also drops a student repeated within the same entry. For one already known, the
    // earlier reply stands.
    const others = reminder.recipients.filter(({ studentId }) => !known.has(studentId) && known.add(studentId));
    const recipients = [...first.recipients, ...others];
    // Content, status and times stay those of the first entry; only the students and their counts
    // are rebuilt.
    merged.set(reminder.id, { ...first, ...summaryOf(recipients, first) });
  }
  return [...merged.values()];
}

/** How a student has answered; of a whole reminder, the first one. */
export function reminderReplyLabel({ voiceRepliedAt, replyText, repliedAt, receivedAt }: ReminderReply): string {
  // The order ranks the answers: voice hides text, and text hides mere receipt.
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
  // An id of more than 128 characters counts as missing and is not cut, since a shortened id would
  // name something else.
  const idAt = (name: string) => {
    const id = isRecord(payload) ? textOf(payload[name]).trim() : '';
    return id.length <= 128 ? id : '';
  };
  const classId = idAt('classGroupId');
  const reminderId = idAt('reminderId');
  // Class and reminder are both needed. An absent student becomes undefined, and the reader then
  // falls back to the first recipient.
  return classId && reminderId ? { classId, reminderId, studentId: idAt('studentId') || undefined } : undefined;
}
