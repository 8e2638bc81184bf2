import { boolean, customType, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';
import { announcementCategories, announcementPriorities } from '../contract/announcements.ts';
import type { DisplaySessionKind } from '../contract/displays.ts';
import type { PowerPolicy } from '../contract/power-policy.ts';
import type { WatchAction, WatchPayloads } from '../contract/watch.ts';

const bytes = customType<{ data: Buffer; driverData: Uint8Array }>({
  dataType: () => 'bytea',
  fromDriver: (value) => Buffer.from(value),
});

export const announcements = pgTable('announcements', {
  id: id(),
  classId: uuid('class_id').notNull(),
  createdBy: integer('created_by').notNull(),
  content: text('content').notNull(),
  marquee: boolean('marquee').notNull(),
  priority: text('priority', { enum: announcementPriorities }).notNull(),
  pinDurationMinutes: integer('pin_duration_minutes').notNull(),
  category: text('category', { enum: announcementCategories }).notNull(),
  imageFileId: uuid('image_file_id'),
  createdAt: now('created_at'),
  expiresAt: instant('expires_at').notNull(),
  retiredAt: instant('retired_at'),
  version: version(),
});

/** Paired displays and links alike. */
export const displays = pgTable('displays', {
  id: id(),
  classId: uuid('class_id').notNull(),
  sessionKind: text('session_kind').$type<DisplaySessionKind>().notNull(),
  secretHash: text('secret_hash').notNull(),
  label: text('label').notNull(),
  remark: text('remark'),
  createdBy: integer('created_by').notNull(),
  createdAt: now('created_at'),
  expiresAt: instant('expires_at').notNull(),
  revokedAt: instant('revoked_at'),
  lastSeenAt: instant('last_seen_at'),
  version: version(),
  isLocked: boolean('is_locked').notNull().default(false),
  powerPolicy: jsonb('power_policy').$type<PowerPolicy>(),
});

/** One for each display, taken over by the next. */
export const frames = pgTable('display_frames', {
  displayId: uuid('display_id').primaryKey(),
  commandId: uuid('command_id').notNull(),
  type: text('type').notNull(),
  bytes: bytes('bytes').notNull(),
  madeAt: now('made_at'),
});

export const pairings = pgTable('display_pairings', {
  id: id(),
  requestHash: text('request_hash').notNull(),
  credentialHash: text('credential_hash').notNull(),
  deviceName: text('device_name').notNull(),
  expiresAt: instant('expires_at').notNull(),
  /** Once a teacher has approved. */
  displayId: uuid('display_id'),
});

export const commands = pgTable('display_commands', {
  id: id(),
  displayId: uuid('display_id').notNull(),
  givenBy: integer('given_by').notNull(),
  action: text('action').$type<WatchAction>().notNull(),
  payload: jsonb('payload').$type<WatchPayloads[WatchAction]>().notNull(),
  givenAt: now('given_at'),
  takenAt: instant('taken_at'),
});
