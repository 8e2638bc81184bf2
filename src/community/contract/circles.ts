/*
 * Turns answers about circles into the objects that the pages use, and describes what is sent to
 * found a circle or invite somebody. `readCircle` and `readSearch` both parse first, which fills
 * many gaps with defaults, and then rename and flatten the fields. The exported result types are
 * derived from what these functions return, so a field changed there changes for whoever uses the
 * types.
 */
import * as z from 'zod/mini';
import { textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOrEmpty } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

export const SHORTEST_CIRCLE_NAME = 2;
export const LONGEST_CIRCLE_NAME = 30;

/**
 * `circleInvitation` accepts exactly these codes, while `rolesOf` compares them one by one: a code
 * added here alone would be shown as a teacher's.
 */
export const circleRoleCodes = ['organization_teacher', 'organization_admin'] as const;
export type CircleRoleCode = (typeof circleRoleCodes)[number];

/** As a circle's pages name them: `OWNER` is who founded it. */
export type CircleRole = 'OWNER' | 'ADMIN' | 'TEACHER';

/** The id comes from the page's address, where anything can be typed. */
export const isCircleId = (id: string): boolean => z.uuid().safeParse(id).success;

const person = { userId: textOrEmpty, maskedName: textOrEmpty, avatar: textOrNull };
const memberRow = z.object({
  ...person,
  status: textOrEmpty,
  roleCodes: listOrEmpty(z.string()),
  joinedAt: textOrNull,
});
/**
 * A `z.catch` replaces its whole value: a missing or malformed region becomes three nulls.
 * `circle` with its `id` and `name` has no such fallback, so without them the parse throws.
 */
const circleAnswer = z.object({
  circle: z.object({
    id: z.string(),
    name: z.string(),
    slug: textOrEmpty,
    status: textOrEmpty,
    createdAt: textOrEmpty,
    region: z.catch(z.object({ province: textOrNull, city: textOrNull, district: textOrNull }), {
      province: null,
      city: null,
      district: null,
    }),
  }),
  memberCount: z.catch(z.number(), 0),
  creator: z.catch(z.object(person), { userId: '', maskedName: '', avatar: null }),
  members: listOrEmpty(memberRow),
  applications: listOrEmpty(memberRow),
  myRole: z.catch(z.string(), 'none'),
  myMembershipStatus: textOrNull,
  sources: z.catch(
    z.object({ organizations: listOrEmpty(z.object({ id: z.string(), name: z.string(), type: textOrEmpty })) }),
    { organizations: [] },
  ),
});

/**
 * `Array.from` splits by code point, so a rare character made of two UTF-16 units is not cut in
 * half. `*小明` gives `明`, an empty name `?`.
 */
const lastCharacter = (name: string) => Array.from(name).at(-1) ?? '?';

/**
 * Unknown codes drop out and the order stays; if nothing is left, the member counts as a teacher,
 * so the list is never empty.
 */
function rolesOf(codes: string[]): CircleRole[] {
  const roles = codes.flatMap((code): CircleRole[] => {
    if (code === 'organization_admin') return ['ADMIN'];
    return code === 'organization_teacher' ? ['TEACHER'] : [];
  });
  return roles.length > 0 ? roles : ['TEACHER'];
}

/**
 * `roleCode` is the first code as received, even one that `roles` leaves out:
 * `['organization_driver']` gives the roles `['TEACHER']` and the code `organization_driver`.
 */
const toMember = ({ userId, maskedName, avatar, status, roleCodes, joinedAt }: z.output<typeof memberRow>) => ({
  userId,
  displayName: maskedName,
  nameTail: lastCharacter(maskedName),
  avatarUrl: avatar,
  status,
  roles: rolesOf(roleCodes),
  roleCode: roleCodes[0] ?? null,
  joinedAt,
});

/** A member of a circle, or somebody who would like to be one. */
export type CircleMember = ReturnType<typeof toMember>;

/**
 * The raw creator and rows are taken out before `rest` is spread, so only their mapped forms reach
 * the result.
 */
export function readCircle(answer: unknown) {
  const { circle, creator, members, applications, ...rest } = circleAnswer.parse(answer);
  const { region, ...named } = circle;
  return {
    ...named,
    ...region,
    ...rest,
    creatorId: creator.userId,
    creatorName: creator.maskedName,
    creatorNameTail: lastCharacter(creator.maskedName),
    creatorAvatarUrl: creator.avatar,
    members: members.map(toMember),
    applications: applications.map(toMember),
  };
}

export type SchoolCircle = ReturnType<typeof readCircle>;

const searchRow = z.object({
  organizationId: textOrNull,
  schoolName: z.string(),
  province: textOrNull,
  city: textOrNull,
  district: textOrNull,
  hasOrganization: z.catch(z.boolean(), false),
});
const searchAnswer = z.object({ results: listOrEmpty(searchRow), hasMore: z.catch(z.boolean(), false) });

/** What a search finds: schools of the national list, too. One that has no circle yet has no id. */
export function readSearch(answer: unknown) {
  const { results, hasMore } = searchAnswer.parse(answer);
  const found = results.map(({ organizationId, schoolName, hasOrganization, ...region }) => ({
    id: organizationId,
    name: schoolName,
    ...region,
    memberCount: null,
    hasOrg: hasOrganization,
  }));
  return { results: found, hasMore };
}

/** `hasMore`: the name fits others, too, that are not among them. */
export type CircleSearch = ReturnType<typeof readSearch>;
export type CircleSearchResult = CircleSearch['results'][number];

/**
 * Null is accepted for a place, but the key must be there: leaving out `district` fails the check.
 */
const place = z.nullable(trimmedText(50));
/** Province, city and district are sent by name, not by code. */
export const newCircle = z.object({
  name: trimmedText(LONGEST_CIRCLE_NAME, SHORTEST_CIRCLE_NAME),
  province: place,
  city: place,
  district: place,
});
export type NewCircle = z.output<typeof newCircle>;

export const circleInvitation = z.object({
  email: z.string().check(z.maxLength(300)),
  roleCode: z.enum(circleRoleCodes),
});
