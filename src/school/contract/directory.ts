/*
 * Describes a school's staff directory in both directions: interfaces for what is read, and zod
 * schemas for what is written. The interfaces exist at compile time only, so nothing here checks
 * an answer. The schemas do run, and the types of the written values are inferred from them.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { reason } from './units.ts';

/**
 * The keys also make up DirectoryEntrySource, so a new source starts with its label here.
 */
export const directorySourceLabels = {
  MANUAL: '手工维护',
  WECHAT_WORK: '企业微信',
  DINGTALK: '钉钉',
  FEISHU: '飞书',
} as const;
export type DirectoryEntrySource = keyof typeof directorySourceLabels;

export interface DirectoryContext {
  canManage: boolean;
  canReadSensitive: boolean;
}

export interface DirectoryUnit {
  id: string;
  parentUnitId: string | null;
  sortOrder: number;
  name: string;
}

export interface DirectoryUnitMembership {
  membershipId: string;
  organizationUnitId: string;
  name: string;
  isPrimary: boolean;
  version: number;
}

/** A member of the staff; not a way to sign in, but perhaps bound to one. */
export interface DirectoryEntry {
  id: string;
  displayName: string;
  title: string | null;
  staffNo: string | null;
  email: string | null;
  phone: string | null;
  avatarUrl: string | null;
  source: DirectoryEntrySource;
  linkedUserId: string | null;
  units: DirectoryUnitMembership[];
  /** UPDATE, ARCHIVE, MANAGE_UNITS. */
  allowedActions: string[];
  version: number;
}

export const DIRECTORY_PAGE_SIZE = 200;

/**
 * The minimum of 0 lets an empty text pass beside null; fieldsOf in directory-draft.ts turns
 * blanks into null beforehand.
 */
const textOrNull = (longest: number) => z.nullable(trimmedText(longest, 0));

/**
 * An avatar is an https address or a path on the same host: "/a.png" passes, while "//host/a.png"
 * is refused because two slashes would name another host.
 */
export const directoryEntryFields = z.object({
  displayName: trimmedText(60),
  title: textOrNull(60),
  staffNo: textOrNull(40),
  email: textOrNull(254),
  phone: textOrNull(30),
  avatarUrl: z.nullable(z.string().check(z.maxLength(1000), z.regex(/^(https:\/\/|\/(?!\/))/))),
  reason,
});
export type DirectoryEntryFields = z.output<typeof directoryEntryFields>;

export const newDirectoryMembership = z.object({
  organizationUnitId: z.uuid(),
  isPrimary: z.boolean(),
  sortOrder: z.int().check(z.minimum(0), z.maximum(10_000)),
  reason,
});
export type NewDirectoryMembership = z.output<typeof newDirectoryMembership>;
