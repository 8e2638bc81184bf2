import * as z from 'zod/mini';
import { textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf, listOrEmpty, withCamelCaseNames } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { normalizeEnrollmentType } from './contract/enrollment-type.ts';

/**
 * Classes and students as they travel. What a screen can do without is read with a default, so that one odd
 * field never hides a student; a record without its id or name is refused.
 */

const texts = listOrEmpty(z.string());
const count = z.catch(z.number(), 0);
const version = z.catch(z.number(), 1);
const truthy = z.pipe(z.optional(z.unknown()), z.transform(Boolean));

const wholeNumber = z.union([
  z.int(),
  z.pipe(z.string().check(z.regex(/^\d+$/)), z.pipe(z.transform(Number), z.int())), // some answers write numbers as text
]);

// Classes

const LONGEST_CLASS_NAME = 20;
export const LONGEST_CLASS_CODE = 100;
export const SHORTEST_REASON = 2;
export const LONGEST_REASON = 500;

const classGroupType = z.enum(['CLASS', 'CLUB']);
export const workspaceKind = z.enum(['PERSONAL', 'ORGANIZATION']);

const expectedVersion = z.int().check(z.minimum(1));
const className = z.string().check(z.trim(), z.minLength(1), z.maxLength(LONGEST_CLASS_NAME), z.regex(/^\P{Cc}*$/u));
const reason = trimmedText(LONGEST_REASON, SHORTEST_REASON);

export const newClass = z.object({
  name: className,
  code: trimmedText(LONGEST_CLASS_CODE),
  groupType: z._default(classGroupType, 'CLASS'),
});
export const classPatch = z.object({ name: className, expectedVersion });
export const versionOnly = z.object({ expectedVersion });
export const versionAndReason = z.object({ expectedVersion, reason });

export const createdClass = z.object({ id: z.string().check(z.minLength(1)) });

export const renamedClass = z.object({ id: z.string(), name: z.string(), code: textOrNull, version: wholeNumber });

export const recycledClass = z.object({
  id: z.string(),
  status: z.literal('RECYCLED'),
  version: wholeNumber,
  purgeAfter: z.string(),
});

const classRecycleBinItem = z.object({
  id: z.string(),
  classId: z.string(),
  name: z.string(),
  code: textOrNull,
  workspaceKind,
  reason: textOrNull,
  deletedAt: z.string(),
  purgeAfter: z.string(),
  /** The class version to send back when restoring or purging. */
  version: wholeNumber,
});
export const classRecycleBin = z.object({ items: listOf(classRecycleBinItem) });

export type ClassGroupType = z.infer<typeof classGroupType>;
export type WorkspaceKind = z.infer<typeof workspaceKind>;
export type NewClass = z.infer<typeof newClass>;
export type ClassPatch = z.infer<typeof classPatch>;
export type RenamedClass = z.infer<typeof renamedClass>;
export type RecycledClass = z.infer<typeof recycledClass>;
export type ClassRecycleBinItem = z.infer<typeof classRecycleBinItem>;

// Students

/** One row of a class list. */
export const rosterStudent = z.pipe(
  z.transform(withCamelCaseNames),
  z.object({
    id: z.string(),
    fullName: z.string(),
    studentNo: textOrEmpty,
    gender: textOrNull,
    academicGroup: textOrNull,
    enrollmentStatus: textOrNull,
    status: z.catch(z.string(), 'UNKNOWN'),
    provisional: truthy,
    // What a page needs to change where its students live or what they are in the class. A row without it is only read.
    dormitory: z.optional(z.nullable(z.string())),
    residencyType: z.optional(z.nullable(z.string())),
    version: z.optional(z.number()),
    classPositions: z.optional(z.array(z.string())),
    membershipVersion: z.optional(z.number()),
  }),
);
export const rosterStudents = listOf(rosterStudent);

/** One student read by id. */
export const studentRecord = z.object({
  id: z.string(),
  studentNo: textOrEmpty,
  fullName: z.string(),
  preferredName: textOrNull,
  dormitory: textOrNull,
  enrollmentStatus: textOrNull,
  enrollmentType: z.pipe(z.optional(z.unknown()), z.transform(normalizeEnrollmentType)),
  residencyType: textOrNull,
  gender: textOrNull,
  birthDate: textOrNull,
  nationalStudentId: textOrNull,
  guardianName: textOrNull,
  guardianRelation: textOrNull,
  guardianPhone: textOrNull,
  /** `ethnicity`, `nativePlace`, `politicalStatus`, `homeAddress`, `enrollmentYear`, `boarding` and others. */
  extendedInfo: z.catch(z.record(z.string(), z.unknown()), {}),
  status: z.catch(z.string(), 'ACTIVE'),
  version,
  provisional: truthy,
  classPositions: texts,
  clubTags: texts,
  clubMembershipTags: texts,
  class: z.catch(
    z.nullable(z.object({ id: z.string(), name: z.string(), membershipId: textOrEmpty, membershipVersion: version })),
    null,
  ),
  identifiers: listOrEmpty(z.object({ type: z.string(), issuer: z.string(), lastFour: textOrEmpty })),
  gradeSummary: z.catch(z.nullable(z.object({ examCount: count, latestExamOn: textOrNull })), null),
});

export type RosterStudent = z.infer<typeof rosterStudent>;
export type StudentRecord = z.infer<typeof studentRecord>;

// Changes of students

export const LONGEST_STUDENT_TEXT = 191;
/** Of a student's offices in the class, and of the clubs that a teacher entered. */
export const MOST_TAGS = 12;
export const LONGEST_TAG = 20;

const shortText = trimmedText(LONGEST_STUDENT_TEXT, 0);
const changeable = <Value extends z.core.$ZodType>(value: Value) => z.optional(z.nullable(value));
const tags = z.array(trimmedText(LONGEST_TAG)).check(z.maxLength(MOST_TAGS));

/** A missing field stays as it is, null empties it. */
const basicInfoFields = {
  fullName: z.optional(trimmedText(LONGEST_STUDENT_TEXT)),
  nationalStudentId: changeable(shortText),
  guardianName: changeable(shortText),
  guardianRelation: changeable(shortText),
  guardianPhone: changeable(shortText),
  dormitory: changeable(shortText),
  birthDate: changeable(z.iso.date()),
  gender: changeable(z.enum(['MALE', 'FEMALE', 'UNKNOWN'])),
  enrollmentStatus: changeable(z.enum(['ATTENDING', 'LONG_LEAVE', 'SUSPENDED'])),
  enrollmentType: changeable(z.enum(['NORMAL', 'RESTORED', 'TRANSFERRED'])),
  residencyType: changeable(z.enum(['DAY', 'BOARDING', 'HALF_DAY'])),
  /** Merged key by key; null removes a key. */
  extendedInfo: z.optional(z.record(z.string(), z.unknown())),
  clubTags: z.optional(tags),
};
export const basicInfoChange = z.object({ ...basicInfoFields, expectedVersion });
export const classPositionsChange = z.object({ expectedMembershipVersion: expectedVersion, classPositions: tags });
export const studentTransfer = z.object({
  targetClassId: z.uuid(),
  expectedStudentVersion: expectedVersion,
  expectedMembershipVersion: expectedVersion,
  reason,
});
export const studentArchiving = z.object({ expectedStudentVersion: expectedVersion, reason });
export const studentRestoring = z.object({ targetClassId: z.uuid(), expectedStudentVersion: expectedVersion, reason });
export const studentDeletion = z.object({ expectedStudentVersion: expectedVersion, confirmationName: z.string() });

export type StudentRestoring = z.infer<typeof studentRestoring>;
export type StudentDeletion = z.infer<typeof studentDeletion>;
export type BasicInfoChange = z.infer<typeof basicInfoChange>;
export type ClassPositionsChange = z.infer<typeof classPositionsChange>;
export type StudentTransfer = z.infer<typeof studentTransfer>;
/** What editors send: fields as read from a record, some of them changed. */
export type BasicInfo = Partial<Pick<StudentRecord, keyof typeof basicInfoFields>>;
