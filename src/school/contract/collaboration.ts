/*
 * Holds the shapes for collaboration in a class, in two moods. Readers of answers replace bad
 * fields with defaults and drop list entries that lack something essential, so a page can still
 * show the rest. Schemas for changes have no such defaults and refuse what does not fit. The small
 * field schemas at the top are shared by the member, invitation and context schemas below.
 */
import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';
import { textOrEmpty } from '#core/request/answer-fields.ts';
import { listOrEmpty } from '#core/request/answer-rows.ts';
import { DUTIES, type TeachingDuty } from './teaching.ts';
import { reason } from './units.ts';

/** The token travels here, and not in an address that logs keep. */
export const INVITATION_TOKEN_HEADER = 'X-Kelvo-Invitation-Token';

export type CollaborationDuty = TeachingDuty;

// A field that is not as it should be never makes an answer fail.
const filledOrNull = z.catch(z.nullable(z.string().check(z.minLength(1))), null);
const texts = listOrEmpty(z.string());
/**
 * Strict by itself. Members wrap it to fall back to ASSISTANT and invitations to undefined, but
 * the member patch uses it bare, so an unknown duty is refused there.
 */
const duty = z.enum(DUTIES);
const dutyOrNone = z.catch(z.optional(duty), undefined);
/**
 * Turns text into a number: `'7'` gives 7. A missing value gives NaN, which equals no user id, not
 * even another NaN.
 */
const number = z.catch(z.pipe(z.unknown(), z.transform(Number)), Number.NaN);
/**
 * Accepts whole numbers, also as text: `'7'` gives 7, while 2.5 or a missing value gives 1.
 */
const version = z.catch(
  z.pipe(
    z.unknown().check(z.refine((value) => value !== undefined)),
    z.transform(Number).check(z.refine(Number.isSafeInteger)),
  ),
  1,
);
const contractVersion = z.pipe(
  textOrEmpty,
  z.transform((text) => text || '1.0.0'),
);
/**
 * An unknown mode is read as TARGETED, never as an open link.
 */
const inviteMode = z.catch(z.enum(['OPEN_LINK', 'TARGETED']), 'TARGETED');
const teaches = { subjectId: filledOrNull, academicYearId: filledOrNull, termId: filledOrNull };

/**
 * Without a text id and display name the entry is left out of the list; the other fields have
 * fallbacks.
 */
const member = z.object({
  id: z.string(),
  /** The `id` of the member's session. */
  userId: number,
  displayName: z.string(),
  email: textOrEmpty,
  role: textOrEmpty,
  duty: z.catch(duty, 'ASSISTANT'),
  ...teaches,
  validFrom: filledOrNull,
  validUntil: filledOrNull,
  status: textOrEmpty,
  version,
  sourceType: filledOrNull,
  allowedActions: texts,
});
export type CollaborationMember = z.output<typeof member>;

/**
 * An unknown status drops the invitation from the context. The creator's id may be a number or
 * text, so `'12'` gives 12, and anything else becomes null instead of NaN.
 */
const invitation = z.object({
  id: z.string(),
  email: filledOrNull,
  targetTeacherProfileId: filledOrNull,
  inviteMode,
  duty: dutyOrNone,
  ...teaches,
  status: z.enum(['PENDING', 'ACCEPTED', 'DECLINED', 'REVOKED', 'EXPIRED']),
  expiresAt: textOrEmpty,
  createdAt: textOrEmpty,
  createdByUserId: z.catch(z.nullable(z.pipe(z.union([z.number(), z.string()]), z.transform(Number))), null),
  webUrl: filledOrNull,
});
export type CollaborationInvitation = z.output<typeof invitation>;

const teacherProfile = z.object({
  id: z.string(),
  principalId: number,
  displayName: z.string(),
  email: textOrEmpty,
  status: textOrEmpty,
});
export type CollaborationTeacherProfile = z.output<typeof teacherProfile>;

/**
 * Each field has a fallback, and the context relies on that: it parses `{}` with this schema when
 * the module loads, which would throw if a field became required.
 */
const spaceFields = z.object({ id: textOrEmpty, name: textOrEmpty, code: filledOrNull, version, status: textOrEmpty });
/**
 * The id is required here, so an owner without one is read as no owner at all.
 */
const ownerFields = z.object({ id: z.string(), userId: number, displayName: textOrEmpty, email: textOrEmpty, version });
const context = z.object({
  contractVersion,
  class: z.catch(spaceFields, spaceFields.parse({})),
  allowedActions: texts,
  owner: z.catch(z.nullable(ownerFields), null),
  members: listOrEmpty(member),
  invitations: listOrEmpty(invitation),
  teacherProfiles: listOrEmpty(teacherProfile),
});
/** Who works in a class, and who is invited to. */
export type ClassCollaborationContext = z.output<typeof context>;

export const readCollaborationContext = (answer: unknown): ClassCollaborationContext =>
  context.parse(isRecord(answer) ? answer : {});

/**
 * Status stays open text, unlike in the list of a class: an unknown one is kept as it came, and a
 * missing one becomes PENDING.
 */
const received = z.object({
  contractVersion,
  id: textOrEmpty,
  classId: textOrEmpty,
  className: textOrEmpty,
  organizationName: textOrEmpty,
  email: filledOrNull,
  inviteMode,
  duty: dutyOrNone,
  ...teaches,
  status: z.pipe(
    textOrEmpty,
    z.transform((text) => text || 'PENDING'),
  ),
  expiresAt: textOrEmpty,
  allowedActions: texts,
});
/** An invitation as its receiver sees it. */
export type ReceivedCollaborationInvitation = z.output<typeof received>;

export const readReceivedInvitation = (answer: unknown): ReceivedCollaborationInvitation =>
  received.parse(isRecord(answer) ? answer : {});

const accepted = z.object({ classId: textOrEmpty, memberId: filledOrNull });
export type AcceptedInvitation = z.output<typeof accepted>;

export const readAcceptedInvitation = (answer: unknown): AcceptedInvitation =>
  accepted.parse(isRecord(answer) ? answer : {});

/** By what a former member still opens the class: relations and grants that end elsewhere. */
const accessLeft = z.object({
  subjects: texts,
  /** Departments and grades that she may look after. */
  units: texts,
  isAdministrator: z.catch(z.boolean(), false),
});
export type AccessLeft = z.output<typeof accessLeft>;

/**
 * If the service does not say what access is left, this reads as none: empty lists and no
 * administrator.
 */
const removal = z.object({ accessLeft: z.catch(accessLeft, accessLeft.parse({})) });
export const readRemoval = (answer: unknown) => removal.parse(isRecord(answer) ? answer : {});

/** What comes back when a link was made. */
export interface InvitationLink {
  id: string;
  inviteMode: string;
  status: string;
  expiresAt: string;
  /** null: it opens nothing any more. */
  webUrl: string | null;
  miniProgramUrl?: string;
}

export const newCollaborationInvitation = z.object({ inviteMode: z.literal('OPEN_LINK') });
export const collaborationReason = z.object({ reason });

/**
 * null clears the field. The key itself must still be sent, as it is nullable but not optional.
 */
const idOrNull = z.nullable(z.uuid());
/**
 * A patch states the whole assignment and not just the changed parts. A start date is required; a
 * null end leaves it open.
 */
const memberPatch = z.object({
  duty,
  subjectId: idOrNull,
  academicYearId: idOrNull,
  termId: idOrNull,
  validFrom: z.iso.date(),
  validUntil: z.nullable(z.iso.date()),
});
export type MemberPatch = z.output<typeof memberPatch>;
/**
 * The body of a member change is the patch plus a reason, which updateCollaborationMember fills in
 * itself.
 */
export const memberChange = z.extend(memberPatch, { reason });

/**
 * The target is the id of a membership, not the user id.
 */
export const ownerTransfer = z.object({ targetMemberId: z.uuid(), reason });
