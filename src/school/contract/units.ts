/*
 * Defines the units of a school, the grants that teachers hold on them and the classes linked to
 * them, both as read and as written. Rows that are read pass through the normalize functions,
 * which leave out a bad row instead of failing the list. The input schemas share one rule for
 * reasons, which other contracts import too.
 */
import * as z from 'zod/mini';
import { textOrEmpty, textOrNull, wholeVersion } from '#core/request/answer-fields.ts';
import { listOf } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** In the order in which they are shown. */
export const UNIT_KIND_LABELS = {
  DEPARTMENT: '部门',
  GRADE_GROUP: '年级组',
  SUBJECT_GROUP: '学科组',
  TEAM: '工作组',
  OTHER: '其他',
} as const;
export type UnitKind = keyof typeof UNIT_KIND_LABELS;
/**
 * Object.keys follows the order in which the labels are written, so moving a label moves the kind.
 * It returns string[], hence the cast. The schemas check against this list, so a kind without a
 * label is refused.
 */
export const UNIT_KINDS = Object.keys(UNIT_KIND_LABELS) as UnitKind[];

export const UNIT_ACCESS_LABELS = { READ: '只读', MANAGE: '管理' } as const;
export type UnitAccess = keyof typeof UNIT_ACCESS_LABELS;

export const SHORTEST_REASON = 2;
export const LONGEST_REASON = 500;
/**
 * Between 2 and 500 characters. The directory, sign-on, task collection and teaching schemas use
 * it too, so a change here reaches them.
 */
export const reason = trimmedText(LONGEST_REASON, SHORTEST_REASON);

/**
 * wholeVersion gives no default: "2" is read as 2, but a missing version or 0 drops the unit.
 * Ending a record needs a version of at least 1.
 */
const organizationUnit = z.object({
  id: z.string(),
  kind: z.enum(UNIT_KINDS),
  code: z.string(),
  name: z.string(),
  /** Naming somebody gives her no access. */
  managerTeacherProfileId: textOrNull,
  managerName: textOrNull,
  status: z.enum(['ACTIVE', 'ARCHIVED']),
  version: wholeVersion,
});
export type OrganizationUnit = z.output<typeof organizationUnit>;

/**
 * A missing organizationId becomes an empty text and missing names become null; a missing id or an
 * unknown access drops the grant.
 */
const unitAuthorization = z.object({
  id: z.string(),
  organizationId: textOrEmpty,
  organizationUnitId: z.string(),
  organizationUnitName: textOrNull,
  teacherProfileId: z.string(),
  teacherName: textOrNull,
  access: z.enum(['READ', 'MANAGE']),
  status: z.enum(['ACTIVE', 'REVOKED']),
  version: wholeVersion,
});
export type UnitAuthorization = z.output<typeof unitAuthorization>;

/**
 * className is required while classCode may be null, so a link whose class has no name is left
 * out.
 */
const unitClassLink = z.object({
  id: z.string(),
  organizationUnitId: z.string(),
  organizationUnitName: textOrNull,
  classId: z.string(),
  className: z.string(),
  classCode: textOrNull,
  status: z.enum(['ACTIVE', 'DETACHED']),
  version: wholeVersion,
});
export type UnitClassLink = z.output<typeof unitClassLink>;

/**
 * Given [null, row, 'no record'], such a list yields just the row, provided that it fits the
 * schema.
 */
const units = listOf(organizationUnit);
const authorizations = listOf(unitAuthorization);
const classLinks = listOf(unitClassLink);

export const normalizeOrganizationUnits = (rows: unknown[]): OrganizationUnit[] => units.parse(rows);
export const normalizeUnitAuthorizations = (rows: unknown[]): UnitAuthorization[] => authorizations.parse(rows);
export const normalizeUnitClassLinks = (rows: unknown[]): UnitClassLink[] => classLinks.parse(rows);

export const LONGEST_UNIT_CODE = 40;
export const LONGEST_UNIT_NAME = 60;

/**
 * No manager is said with an explicit null; leaving the key out is refused.
 */
export const organizationUnitDraft = z.object({
  kind: z.enum(UNIT_KINDS),
  code: trimmedText(LONGEST_UNIT_CODE),
  name: trimmedText(LONGEST_UNIT_NAME),
  managerTeacherProfileId: z.nullable(z.uuid()),
  reason,
});
export type OrganizationUnitDraft = z.output<typeof organizationUnitDraft>;

export const unitGrant = z.object({ teacherProfileId: z.uuid(), access: z.enum(['READ', 'MANAGE']), reason });
export type UnitGrant = z.output<typeof unitGrant>;

/**
 * Only the access can be changed: the teacher isn't part of the change, so a grant can't be moved
 * to somebody else with it.
 */
export const unitGrantChange = z.object({ access: z.enum(['READ', 'MANAGE']), reason });
export type UnitGrantChange = z.output<typeof unitGrantChange>;

export const newUnitClass = z.object({ classId: z.uuid(), reason });
export type NewUnitClass = z.output<typeof newUnitClass>;

/** Ends a versioned record. */
export const ending = z.object({ expectedVersion: z.int().check(z.minimum(1)), reason });
