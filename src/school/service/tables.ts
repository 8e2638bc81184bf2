import { boolean, date, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';

export const organizationUnits = pgTable('organization_units', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  kind: text('kind', { enum: ['DEPARTMENT', 'GRADE_GROUP', 'SUBJECT_GROUP', 'TEAM', 'OTHER'] }).notNull(),
  code: text('code').notNull(),
  name: text('name').notNull(),
  /** Gives no access. */
  managerProfileId: uuid('manager_profile_id'),
  parentUnitId: uuid('parent_unit_id'),
  sortOrder: integer('sort_order').notNull().default(0),
  /** Where it was taken over from, and its id there. */
  providerId: uuid('provider_id'),
  externalId: text('external_id'),
  status: text('status', { enum: ['ACTIVE', 'ARCHIVED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
});

export const unitAuthorizations = pgTable('unit_authorizations', {
  id: id(),
  unitId: uuid('unit_id').notNull(),
  teacherProfileId: uuid('teacher_profile_id').notNull(),
  access: text('access', { enum: ['READ', 'MANAGE'] }).notNull(),
  status: text('status', { enum: ['ACTIVE', 'REVOKED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
});

export const unitClassLinks = pgTable('unit_class_links', {
  id: id(),
  unitId: uuid('unit_id').notNull(),
  classId: uuid('class_id').notNull(),
  status: text('status', { enum: ['ACTIVE', 'DETACHED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
});

/** Begins and ends on its day by itself, without `endsOn` with its term. */
export const teachingAssignments = pgTable('teaching_assignments', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  teacherProfileId: uuid('teacher_profile_id').notNull(),
  classId: uuid('class_id').notNull(),
  academicYearId: uuid('academic_year_id').notNull(),
  termId: uuid('term_id').notNull(),
  subjectId: uuid('subject_id'),
  duty: text('duty', { enum: ['SUBJECT', 'ASSISTANT'] }).notNull(),
  startsOn: date('starts_on').notNull(),
  endsOn: date('ends_on'),
  /** Ended by hand. */
  endedAt: instant('ended_at'),
  version: version(),
  createdAt: now('created_at'),
});

export const classInvitations = pgTable('class_invitations', {
  id: id(),
  classId: uuid('class_id').notNull(),
  tokenHash: text('token_hash').notNull(),
  /** While it is valid its link can be copied again. */
  sealedToken: text('sealed_token'),
  duty: text('duty', { enum: ['HOMEROOM', 'SUBJECT', 'ASSISTANT'] })
    .notNull()
    .default('ASSISTANT'),
  /** Whether a pending one has expired is judged when it is read. */
  status: text('status', { enum: ['PENDING', 'ACCEPTED', 'DECLINED', 'REVOKED'] })
    .notNull()
    .default('PENDING'),
  expiresAt: instant('expires_at').notNull(),
  createdBy: integer('created_by').notNull(),
  answeredBy: integer('answered_by'),
  staffId: uuid('staff_id'),
  version: version(),
  createdAt: now('created_at'),
});

/** A member of the staff as the school's directory has her: no way to sign in. */
export const directoryEntries = pgTable('directory_entries', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  displayName: text('display_name').notNull(),
  title: text('title'),
  staffNo: text('staff_no'),
  email: text('email'),
  phone: text('phone'),
  avatarUrl: text('avatar_url'),
  source: text('source', { enum: ['MANUAL', 'WECHAT_WORK', 'DINGTALK', 'FEISHU'] })
    .notNull()
    .default('MANUAL'),
  providerId: uuid('provider_id'),
  externalId: text('external_id'),
  linkedUserId: integer('linked_user_id'),
  /** INACTIVE: no longer in the outside directory. */
  status: text('status', { enum: ['ACTIVE', 'INACTIVE', 'ARCHIVED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

export const directoryMemberships = pgTable('directory_memberships', {
  id: id(),
  entryId: uuid('entry_id').notNull(),
  unitId: uuid('unit_id').notNull(),
  isPrimary: boolean('is_primary').notNull().default(false),
  sortOrder: integer('sort_order').notNull().default(0),
  status: text('status', { enum: ['ACTIVE', 'DETACHED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
});

export const schoolInvitations = pgTable('school_invitations', {
  id: id(),
  organizationId: uuid('organization_id').notNull(),
  email: text('email').notNull(),
  /** Whether a pending one has expired is judged when it is read. */
  status: text('status', { enum: ['PENDING', 'ACCEPTED', 'REVOKED'] })
    .notNull()
    .default('PENDING'),
  /** Of the links that open it: the last one that was mailed, and those after it of which nobody knows yet. */
  linkHashes: text('link_hashes').array().notNull(),
  /** Whether the mail server has taken the last mail. */
  emailSent: boolean('email_sent').notNull().default(false),
  validDays: integer('valid_days').notNull(),
  expiresAt: instant('expires_at').notNull(),
  createdBy: integer('created_by').notNull(),
  acceptedBy: integer('accepted_by'),
  acceptedAt: instant('accepted_at'),
  createdAt: now('created_at'),
});

/** A project, competition or activity of students. */
export const taskCollections = pgTable('task_collections', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  kind: text('kind', { enum: ['PROJECT', 'COMPETITION', 'ACTIVITY'] }).notNull(),
  title: text('title').notNull(),
  category: text('category'),
  description: text('description'),
  status: text('status', { enum: ['DRAFT', 'PENDING_REVIEW', 'ACTIVE', 'CLOSING', 'CLOSED', 'ARCHIVED'] })
    .notNull()
    .default('DRAFT'),
  phase: text('phase').notNull().default('NOTICE'),
  createdBy: integer('created_by').notNull(),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

export const taskCollectionParticipants = pgTable('task_collection_participants', {
  id: id(),
  collectionId: uuid('collection_id').notNull(),
  studentId: uuid('student_id').notNull(),
  role: text('role').notNull().default('MEMBER'),
  createdAt: now('created_at'),
});

/** An entry of its log, a document or work, an outcome or certificate. */
export const taskCollectionEntries = pgTable('task_collection_entries', {
  id: id(),
  collectionId: uuid('collection_id').notNull(),
  type: text('type', { enum: ['RECORD', 'DOCUMENT', 'OUTCOME'] }).notNull(),
  phase: text('phase').notNull(),
  kind: text('kind'),
  text: text('text').notNull(),
  status: text('status'),
  createdBy: integer('created_by').notNull(),
  createdAt: now('created_at'),
});
