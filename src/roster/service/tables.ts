import { sql } from 'drizzle-orm';
import { date, integer, jsonb, pgTable, pgView, text, timestamp, uuid } from 'drizzle-orm/pg-core';

const id = () => uuid('id').primaryKey().defaultRandom();
const instant = (name: string) => timestamp(name, { withTimezone: true });
const now = (name: string) => instant(name).notNull().defaultNow();
const version = () => integer('version').notNull().default(1);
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
  status: text('status', { enum: ['ACTIVE', 'REMOVED'] })
    .notNull()
    .default('ACTIVE'),
  version: version(),
  createdAt: now('created_at'),
});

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

/** `class_access` with the classes in the recycle bin, which only the bin may open. */
export const classRoles = pgView('class_roles', {
  classId: uuid('class_id').notNull(),
  userId: integer('user_id').notNull(),
  role: text('role').notNull(),
}).existing();
