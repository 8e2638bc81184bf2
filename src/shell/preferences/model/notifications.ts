import * as z from 'zod/mini';
import type { ExceptionStatus, MarkableStatus } from '#attendance/model/attendance-status.ts';
import { flag, wholeNumber } from './schemas.ts';

export const webhookProviders = [
  { value: 'feishu', label: '飞书' },
  { value: 'wecom', label: '企业微信' },
] as const;
type WebhookProvider = (typeof webhookProviders)[number]['value'];

export const webhookAttendanceFieldLabels = {
  customText: '自定义固定语',
  date: '日期',
  session: '场次',
  total: '总人数',
  present: '正常人数',
  late: '迟到人数',
  leave: '请假人数',
  absent: '缺勤人数',
  lateStudents: '迟到学生名单',
  leaveStudents: '请假学生名单',
  absentStudents: '缺勤学生名单',
} satisfies Record<Lowercase<MarkableStatus> | `${Lowercase<ExceptionStatus>}Students`, string> &
  Record<string, string>;
type WebhookAttendanceField = keyof typeof webhookAttendanceFieldLabels;
export const webhookAttendanceFields = Object.keys(webhookAttendanceFieldLabels) as WebhookAttendanceField[];
export const defaultWebhookAttendanceFields: readonly WebhookAttendanceField[] = webhookAttendanceFields;

export const defaultWebhookTitle = '考勤结果已发布';

const LONGEST_ADDRESS = 500;
const LONGEST_TITLE = 200;
const NOT_AN_ADDRESS = '这不是一个合法的 Webhook 地址，请检查后重试。';

/** What is wrong with the address of a group's robot, or nothing. */
export function validateWebhookUrl(address: string): string | undefined {
  const trimmed = address.trim();
  if (!trimmed) return '请先填写 Webhook URL。';
  if (!trimmed.startsWith('https://')) return 'Webhook URL 必须以 https:// 开头。';
  const host = trimmed.slice('https://'.length).split(/[/?#]/, 1)[0] ?? '';
  if (trimmed.length > LONGEST_ADDRESS || host.includes('@') || !isPlainAddress(trimmed)) return NOT_AN_ADDRESS;
}

function isPlainAddress(address: string): boolean {
  try {
    const { protocol, hostname, username, password, port, hash } = new URL(address);
    return protocol === 'https:' && hostname.includes('.') && !(username || password || port || hash);
  } catch {
    return false;
  }
}

/** Which parts a pushed message holds; a message without any would say nothing, so that it gets all. */
export function normalizeWebhookAttendanceFields(value: unknown): WebhookAttendanceField[] {
  const given = new Set(Array.isArray(value) ? value : []);
  const known = [...given].filter((field) => webhookAttendanceFields.includes(field));
  return known.length > 0 ? known : [...webhookAttendanceFields];
}

const openingLine = (value: unknown) =>
  (typeof value === 'string' && value.trim().slice(0, LONGEST_TITLE)) || defaultWebhookTitle;

export const notificationWebhook = z.object({
  url: z.string().check(
    z.trim(),
    z.refine((address) => validateWebhookUrl(address) === undefined),
  ),
  format: z.enum(['feishu', 'wecom'] satisfies WebhookProvider[]),
  attendanceResultEnabled: flag,
  attendanceFields: z.pipe(z.optional(z.unknown()), z.transform(normalizeWebhookAttendanceFields)),
  attendanceCustomText: z.pipe(z.optional(z.unknown()), z.transform(openingLine)),
  updatedAt: z.string().check(z.refine((time) => !Number.isNaN(Date.parse(time)))),
});
export type NotificationWebhookConfig = z.output<typeof notificationWebhook>;

export function normalizeWebhookConfig(value: unknown): NotificationWebhookConfig | undefined {
  return notificationWebhook.safeParse(value).data;
}

export const teachingMemo = z.object({
  enabled: flag,
  leadMinutes: z._default(wholeNumber(1, 180), 10),
  digestEnabled: flag,
  digestTime: z.string().check(z.trim(), z.regex(/^([01]\d|2[0-3]):[0-5]\d$/)),
});
export type TeachingMemoConfig = z.output<typeof teachingMemo>;
