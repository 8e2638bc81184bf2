/*
 * Describes the PostgreSQL tables for people, their sign-in, schools and the basic data of an
 * account. People are known by the integer users.id, and most other things by an id from the
 * shared id() helper. Business rows carry an accountId, and an account points to either a user or
 * an organization. Links are plain id columns without a foreign key in these definitions, so code
 * that writes them has to keep them matched. The enum lists narrow the TypeScript types only; the
 * database sees ordinary text.
 */
import { boolean, date, integer, json, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';

/**
 * Other tables refer to a user by the integer id; publicId is a random UUID beside it. A deleted
 * user can stay as a row with status DELETED, so queries for living users must filter on status.
 * passwordHash may be null, for users who have no password.
 */
export const users = pgTable('users', {
  id: integer('id').primaryKey().generatedAlwaysAsIdentity(),
  publicId: uuid('public_id').notNull().defaultRandom(),
  publicCode: text('public_code').notNull(),
  /** Drawn when the user first opens the invitations. */
  inviteCode: text('invite_code'),
  kind: text('kind', { enum: ['TEACHER', 'STUDENT', 'GUARDIAN'] })
    .notNull()
    .default('TEACHER'),
  status: text('status', { enum: ['ACTIVE', 'DELETED'] })
    .notNull()
    .default('ACTIVE'),
  displayName: text('display_name').notNull(),
  avatarUrl: text('avatar_url'),
  gender: text('gender'),
  defaultSubject: text('default_subject'),
  profileVersion: integer('profile_version').notNull().default(1),
  passwordHash: text('password_hash'),
  mustChangePassword: boolean('must_change_password').notNull().default(false),
  registrationMethod: text('registration_method', { enum: ['EMAIL', 'PHONE', 'WECHAT', 'SSO', 'OTHER'] }).notNull(),
  createdAt: now('created_at'),
  deletedAt: instant('deleted_at'),
  /** When the data of a deleted account goes; empty again once it has gone. */
  purgeAfter: instant('purge_after'),
});

/** `kind` is PHONE, EMAIL, WECHAT_WEB, WECHAT_MINI, STUDENT_ALIAS or `SSO:` and the provider. */
export const loginIdentities = pgTable('login_identities', {
  id: id(),
  userId: integer('user_id').notNull(),
  kind: text('kind').notNull(),
  subject: text('subject').notNull(),
  createdAt: now('created_at'),
});

/**
 * There is a column for the token's hash and none for the token. expiresAt has no default, so
 * whoever opens a session must set its end. A revoked session can remain as a row, which makes
 * revokedAt a condition of its own beside expiresAt.
 */
export const sessions = pgTable('sessions', {
  id: id(),
  tokenHash: text('token_hash').notNull(),
  userId: integer('user_id').notNull(),
  deviceName: text('device_name').notNull(),
  ip: text('ip'),
  /** See asker.ts. */
  browser: text('browser'),
  createdAt: now('created_at'),
  lastSeenAt: now('last_seen_at'),
  expiresAt: instant('expires_at').notNull(),
  autoLogoutMinutes: integer('auto_logout_minutes'),
  /** Its browser has yet to hear how long it may keep the cookie. */
  cookieIsOld: boolean('cookie_is_old').notNull().default(false),
  revokedAt: instant('revoked_at'),
  /** That of the school whose sign-on has opened it: the session reaches no other. */
  accountId: uuid('account_id'),
});

/**
 * The status is free text here, unlike kind, so the type checker does not catch a misspelt value.
 */
export const organizations = pgTable('organizations', {
  id: id(),
  kind: text('kind', { enum: ['SCHOOL', 'CIRCLE'] }).notNull(),
  name: text('name').notNull(),
  slug: text('slug'),
  province: text('province'),
  city: text('city'),
  district: text('district'),
  schoolName: text('school_name'),
  creatorUserId: integer('creator_user_id'),
  status: text('status').notNull().default('ACTIVE'),
  /** Whose deleted account it ended with: nobody else was there. */
  closedWithUserId: integer('closed_with_user_id'),
  createdAt: now('created_at'),
});

/**
 * The status has no default: an insert must say whether somebody has joined or only applied.
 * joinedAt and leftAt are nullable because an applicant has neither.
 */
export const organizationMembers = pgTable('organization_members', {
  id: id(),
  organizationId: uuid('organization_id').notNull(),
  userId: integer('user_id').notNull(),
  /** `organization_admin`, `organization_teacher`. */
  roleCodes: text('role_codes').array().notNull().default(['organization_teacher']),
  status: text('status', { enum: ['ACTIVE', 'APPLIED', 'REJECTED', 'LEFT'] }).notNull(),
  joinedAt: instant('joined_at'),
  leftAt: instant('left_at'),
  createdAt: now('created_at'),
});

/** Owns all business data. Its name is that of its teacher or school. */
export const accounts = pgTable('accounts', {
  id: id(),
  kind: text('kind', { enum: ['PERSONAL', 'ORGANIZATION'] }).notNull(),
  ownerUserId: integer('owner_user_id'),
  organizationId: uuid('organization_id'),
  timeZone: text('time_zone').notNull().default('Asia/Shanghai'),
  createdAt: now('created_at'),
});

/**
 * Drizzle reads and writes these date columns as 'YYYY-MM-DD' strings, not as Date objects, so no
 * time zone shifts them and they compare correctly as text.
 */
export const academicYears = pgTable('academic_years', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  code: text('code').notNull(),
  name: text('name').notNull(),
  startsOn: date('starts_on').notNull(),
  endsOn: date('ends_on').notNull(),
});

/**
 * Repeats the accountId of its year, so terms can be filtered by account without a join.
 */
export const terms = pgTable('terms', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  academicYearId: uuid('academic_year_id').notNull(),
  code: text('code').notNull(),
  name: text('name').notNull(),
  sequence: integer('sequence').notNull(),
  startsOn: date('starts_on').notNull(),
  endsOn: date('ends_on').notNull(),
});

/**
 * The sequence must be given on insert, whereas a subject's falls back to 0.
 */
export const gradeLevels = pgTable('grade_levels', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  code: text('code').notNull(),
  name: text('name').notNull(),
  sequence: integer('sequence').notNull(),
  status: text('status').notNull().default('ACTIVE'),
});

/**
 * The upsert in addSubject names accountId and code as its conflict target. PostgreSQL accepts
 * that only with a unique index over this pair that also covers archived rows.
 */
export const subjects = pgTable('subjects', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  code: text('code').notNull(),
  name: text('name').notNull(),
  shortName: text('short_name'),
  sequence: integer('sequence').notNull().default(0),
  status: text('status').notNull().default('ACTIVE'),
  version: version(),
});

/**
 * Tied to one account, so a teacher working in two accounts needs a row in each.
 */
export const teacherProfiles = pgTable('teacher_profiles', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  /** The teacher herself, who bears the name. */
  principalId: integer('principal_id').notNull(),
  staffNo: text('staff_no'),
  status: text('status').notNull().default('ACTIVE'),
  version: version(),
});

/**
 * With the user as primary key, nobody can hold two roles. The status is lower-case 'active' here,
 * while the other tables write 'ACTIVE'; a comparison in the wrong case finds nothing.
 */
export const consoleMembers = pgTable('console_members', {
  userId: integer('user_id').primaryKey(),
  role: text('role', { enum: ['admin', 'operator', 'viewer'] }).notNull(),
  status: text('status').notNull().default('active'),
  createdAt: now('created_at'),
});

/**
 * Each row holds one setting under its key, as JSON of whatever shape the key calls for.
 */
export const preferences = pgTable('preferences', {
  userId: integer('user_id').notNull(),
  key: text('key').notNull(),
  value: json('value'),
  version: integer('version').notNull().default(1),
  updatedAt: now('updated_at'),
});
