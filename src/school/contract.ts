/*
 * Defines the shapes of the school catalog and its classes, the region and school lookups, and the
 * form for founding an organization. The normalizers are lenient towards answers, so that one bad
 * entry does not cost the rest, whereas the founding form rejects what breaks its limits.
 */
import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';
import { numberOr, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf, listOrEmpty } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

/**
 * Only id and name are essential; a code or status that is not text becomes empty.
 */
const entry = {
  id: z.string(),
  code: textOrEmpty,
  name: z.string(),
  status: textOrEmpty,
};
const catalogEntry = z.object({ ...entry, academicYearId: z.catch(z.optional(z.string()), undefined) });
/**
 * A term must name its academic year and is dropped without one, while the other catalog entries
 * may lack it. Sequence `'2'` is read as 2.
 */
const term = z.object({
  ...entry,
  academicYearId: z.string(),
  sequence: numberOr(0),
  startsOn: textOrEmpty,
  endsOn: textOrEmpty,
});

const catalog = z.object({
  academicYears: listOrEmpty(catalogEntry),
  terms: listOrEmpty(term),
  subjects: listOrEmpty(catalogEntry),
  gradeLevels: listOrEmpty(catalogEntry),
});

/** The years, terms, subjects and grades that an account works with. */
export type SchoolCatalog = z.output<typeof catalog>;

export function normalizeFoundationCatalog(answer: unknown): SchoolCatalog {
  // An answer that is no object is read as an empty one and gives four empty lists.
  return catalog.parse(isRecord(answer) ? answer : {});
}

/**
 * Year and grade are both required, so a class with a null grade does not appear in the list.
 */
const foundationClass = z.object({
  id: z.string(),
  name: z.string(),
  code: textOrNull,
  academicYearId: z.string(),
  gradeLevelId: z.string(),
  status: textOrEmpty,
});
const foundationClasses = listOf(foundationClass);

/** A standard class of the account. */
export type FoundationClass = z.output<typeof foundationClass>;

export function normalizeFoundationClasses(rows: unknown[]): FoundationClass[] {
  return foundationClasses.parse(rows);
}

export const regionLevels = ['province', 'city', 'district'] as const;
export type RegionLevel = (typeof regionLevels)[number];

/** `code` asks for what lies in it. */
export type Region = { code: string; name: string };

/** A school that has been founded here. */
export type SchoolLookupRow = { name: string; city: string; district: string; type: string };

export const SHORTEST_NAME = 2;
export const LONGEST_NAME = 30;
export const SHORTEST_SLUG = 3;
export const LONGEST_SLUG = 30;

const place = trimmedText(50);

/**
 * The slug is trimmed before it is matched: ` abc ` passes as `abc`, while `ab` is too short and
 * `Abc` has a capital. A region may be left out, but if given it needs a province.
 */
export const newOrganization = z.object({
  name: trimmedText(LONGEST_NAME, SHORTEST_NAME),
  slug: z.string().check(z.trim(), z.regex(new RegExp(`^[a-z0-9-]{${SHORTEST_SLUG},${LONGEST_SLUG}}$`))),
  region: z.optional(z.object({ province: place, city: z.optional(place), district: z.optional(place) })),
  schoolName: z.optional(trimmedText(100)),
  /** Typed by hand and not chosen from the list. */
  isCustomSchool: z.optional(z.boolean()),
});
export type NewOrganization = z.output<typeof newOrganization>;
