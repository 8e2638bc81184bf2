/*
 * Declares the tables of classes, their staff, students, memberships and guardians for Drizzle,
 * together with one view that exists in the database already. Rows point to each other by plain id
 * columns without declared foreign keys, so queries spell out their joins and writers must hand
 * over ids that belong together. Rows mostly end by a change of status instead of being deleted,
 * which is why reads have to filter by it. The enum lists narrow the TypeScript types only; they
 * add no check in the database.
 */
import { sql } from 'drizzle-orm';
import { boolean, date, integer, jsonb, pgTable, pgView, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';
import { GUARDIAN_SCOPES } from '../contract/guardians.ts';

/**
 * A list of texts that is never null: a row inserted without it gets the empty array, so readers
 * need no fallback. It is a function because each column needs a builder of its own.
 */
const texts = (name: string) => text(name).array().notNull().default(sql`'{}'`);

/** Standard classes and clubs alike. */
export const classes = pgTable('classes', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  type: text('type', { enum: ['CLASS', 'CLUB'] })
    .notNull()
    .default('CLASS'),
  name: text('name').notNull(),
  code: text('code').notNull(),
  academicYearId: uuid('academic_year_id'),
  gradeLevelId: uuid('grade_level_id'),
  status: text('status', { enum: ['ACTIVE', 'RECYCLED', 'ARCHIVED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
  deletedAt: instant('deleted_at'),
  purgeAfter: instant('purge_after'),
  deleteReason: text('delete_reason'),
});

/**
 * Ties a user to a class. The role and the duty are separate columns without defaults, so an
 * insert must give both. validFrom falls back to the current date of the database, and validUntil
 * may stay empty.
 */
export const classStaff = pgTable('class_staff', {
  id: id(),
  classId: uuid('class_id').notNull(),
  userId: integer('user_id').notNull(),
  role: text('role', { enum: ['OWNER', 'MEMBER'] }).notNull(),
  duty: text('duty', { enum: ['HOMEROOM', 'SUBJECT', 'ASSISTANT'] }).notNull(),
  subjectId: uuid('subject_id'),
  academicYearId: uuid('academic_year_id'),
  termId: uuid('term_id'),
  validFrom: date('valid_from').notNull().default(sql`current_date`),
  validUntil: date('valid_until'),
  sourceType: text('source_type').notNull().default('CREATOR'),
  /** Of a colleague who was invited: the account from which she reaches the class. */
  joinedAccountId: uuid('joined_account_id'),
  status: text('status', { enum: ['ACTIVE', 'REMOVED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
});

/**
 * Most details may be null, which means that nothing was entered; only the account and the full
 * name must be given on insert. extendedInfo is never null, which the merge in changeBasicInfo
 * relies on, since joining null with an object in SQL gives null. Its values are typed unknown, so
 * a reader has to check them. The class is not here but in classMemberships.
 */
export const students = pgTable('students', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  studentNo: text('student_no').notNull().default(''),
  fullName: text('full_name').notNull(),
  preferredName: text('preferred_name'),
  gender: text('gender', { enum: ['MALE', 'FEMALE', 'UNKNOWN'] }),
  birthDate: date('birth_date'),
  nationalStudentId: text('national_student_id'),
  guardianName: text('guardian_name'),
  guardianRelation: text('guardian_relation'),
  guardianPhone: text('guardian_phone'),
  dormitory: text('dormitory'),
  academicGroup: text('academic_group'),
  enrollmentStatus: text('enrollment_status', { enum: ['ATTENDING', 'LONG_LEAVE', 'SUSPENDED'] }),
  enrollmentType: text('enrollment_type', { enum: ['NORMAL', 'RESTORED', 'TRANSFERRED'] })
    .notNull()
    .default('NORMAL'),
  residencyType: text('residency_type', { enum: ['DAY', 'BOARDING', 'HALF_DAY'] }),
  clubTags: texts('club_tags'),
  extendedInfo: jsonb('extended_info').$type<Record<string, unknown>>().notNull().default({}),
  status: text('status', { enum: ['ACTIVE', 'PROVISIONAL', 'ARCHIVED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
  archivedAt: instant('archived_at'),
});

/**
 * Joins a student to a class or club, with positions and a version of its own. classType repeats
 * the type of the class so that queries can tell the two apart without a join, as listStudents
 * does for the dormitory; it has no default, and nothing here compares it with the class. Rows
 * with LEFT remain, so a count or a list must choose its status. teachingScale reads joinedAt to
 * find when the tenth student came.
 */
export const classMemberships = pgTable('class_memberships', {
  id: id(),
  classId: uuid('class_id').notNull(),
  /** That of the class: a student is in one standard class at a time and in any number of clubs. */
  classType: text('class_type', { enum: ['CLASS', 'CLUB'] }).notNull(),
  studentId: uuid('student_id').notNull(),
  classPositions: texts('class_positions'),
  /** ARCHIVED: where the student was when archived. */
  status: text('status', { enum: ['ACTIVE', 'LEFT', 'ARCHIVED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  joinedAt: now('joined_at'),
  leftAt: instant('left_at'),
});

/** A student without a row shows the face that belongs to their id. */
export const studentAvatars = pgTable('student_avatars', {
  studentId: uuid('student_id').primaryKey(),
  randomSeed: text('random_seed'),
  useRealAvatar: boolean('use_real_avatar').notNull().default(false),
  photoId: uuid('photo_id'),
  version: version(),
});

/**
 * Shared by invites and links so that both hold the same kind of list. There is no default:
 * whoever inserts a row must say what the guardian may see.
 */
const visibleScopes = () => text('visible_scopes', { enum: GUARDIAN_SCOPES }).array().notNull();

/**
 * An invitation for one student. Only the hash of the code has a column, so the code cannot be
 * read back from here. The columns about acceptance and revocation stay null until that happens.
 */
export const guardianInvites = pgTable('guardian_invites', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  studentId: uuid('student_id').notNull(),
  relation: text('relation').notNull(),
  visibleScopes: visibleScopes(),
  codeHash: text('code_hash').notNull(),
  /** Whether a pending one has expired is judged when it is read. */
  status: text('status', { enum: ['PENDING', 'ACCEPTED', 'REVOKED'] })
    .notNull()
    .default('PENDING'),
  invitedBy: integer('invited_by').notNull(),
  expiresAt: instant('expires_at').notNull(),
  acceptedAt: instant('accepted_at'),
  acceptedBy: integer('accepted_by'),
  acceptedLinkId: uuid('accepted_link_id'),
  revokedAt: instant('revoked_at'),
  revokedBy: integer('revoked_by'),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

/**
 * Gives one user a view of one student. The relation and the scopes are stored here again, so
 * changing them on a link leaves its invite as it was, and the other way round.
 */
export const guardianLinks = pgTable('guardian_links', {
  id: id(),
  studentId: uuid('student_id').notNull(),
  guardianUserId: integer('guardian_user_id').notNull(),
  relation: text('relation').notNull(),
  visibleScopes: visibleScopes(),
  status: text('status', { enum: ['ACTIVE', 'REVOKED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
});

/** `class_access` with the classes in the recycle bin, which only the bin may open. */
export const classRoles = pgView('class_roles', {
  classId: uuid('class_id').notNull(),
  userId: integer('user_id').notNull(),
  role: text('role').notNull(),
}).existing();
