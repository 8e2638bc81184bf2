import type { DirectorySyncSummary } from '../../contract/sign-on.ts';
import {
  PlatformFailure,
  type PulledDepartment,
  type PulledDirectory,
  type PulledMember,
} from '../sign-on/work-chat.ts';

interface KnownDepartment extends PulledDepartment {
  rowId: string;
  isActive: boolean;
}

interface KnownMember extends PulledMember {
  rowId: string;
  isActive: boolean;
  /** Somebody here has given her a main department that is none of the outside directory's. */
  hasOwnMain: boolean;
}

/** What came from this source before, and what else the directory holds. */
export interface KnownDirectory {
  departments: KnownDepartment[];
  members: KnownMember[];
  /** Active entries kept by hand or brought by another source: they are never touched. */
  others: { staffNo: string | null; email: string | null }[];
}

/** Written are those that are new, changed or back again. */
export interface DirectoryChanges {
  departments: PulledDepartment[];
  members: PulledMember[];
  retiredDepartments: string[];
  retiredMembers: string[];
  /** Ids of people who are left alone. */
  conflicts: string[];
}

const clean = (text: string) => text.replace(/[\0\p{Surrogate}]/gu, '').trim();
const cleanIfTold = (text: string | null) => text && clean(text);
const hasTwice = (ids: string[]) => new Set(ids).size < ids.length;

/** What a platform said, fit to be kept. Refuses what can't be the whole directory. */
export function readWhole({ departments, members }: PulledDirectory): PulledDirectory {
  if (members.length === 0) throw new PlatformFailure('EMPTY_DIRECTORY');
  const ids = new Set(departments.map(({ id }) => id));
  const isKnown = (id: string | null) => id !== null && ids.has(id);
  const named = <Row extends { id: string; name: string }>(row: Row): Row => {
    const name = clean(row.name);
    if (!clean(row.id) || !name) throw new PlatformFailure('INVALID_DIRECTORY');
    return { ...row, name };
  };
  if (hasTwice(departments.map(({ id }) => id)) || hasTwice(members.map(({ id }) => id)))
    throw new PlatformFailure('INVALID_DIRECTORY');
  return {
    departments: departments.map((department) => ({
      ...named(department),
      parentId: isKnown(department.parentId) ? department.parentId : null,
    })),
    members: members.map((member) => ({
      ...named(member),
      title: cleanIfTold(member.title),
      staffNo: cleanIfTold(member.staffNo),
      email: cleanIfTold(member.email),
      phone: cleanIfTold(member.phone),
      avatarUrl: cleanIfTold(member.avatarUrl),
      departmentIds: [...new Set(member.departmentIds.filter(isKnown))],
    })),
  };
}

const isSameDepartment = (known: KnownDepartment, pulled: PulledDepartment) =>
  known.isActive &&
  known.name === pulled.name &&
  known.parentId === pulled.parentId &&
  known.sortOrder === pulled.sortOrder;

const FIELDS = ['name', 'title', 'staffNo', 'email', 'phone', 'avatarUrl'] as const;

/** With what stands here already in place of what the platform doesn't tell. */
function completed(pulled: PulledMember, known: KnownMember | undefined): PulledMember {
  const fieldOf = (field: 'title' | 'staffNo' | 'email' | 'phone' | 'avatarUrl') =>
    (pulled[field] ?? known?.[field]) || null;
  return {
    ...pulled,
    title: fieldOf('title'),
    staffNo: fieldOf('staffNo'),
    email: fieldOf('email'),
    phone: fieldOf('phone'),
    avatarUrl: fieldOf('avatarUrl'),
  };
}

function isSameMember(known: KnownMember, pulled: PulledMember) {
  const [main] = known.departmentIds;
  return (
    known.isActive &&
    FIELDS.every((field) => known[field] === pulled[field]) &&
    known.departmentIds.length === pulled.departmentIds.length &&
    known.departmentIds.every((id) => pulled.departmentIds.includes(id)) &&
    (known.hasOwnMain || main === pulled.departmentIds[0])
  );
}

const emailOf = ({ email }: { email: string | null }) => email?.toLowerCase();

/**
 * Whose staff number or address belongs to an entry of another origin, or whose number somebody before her has. They
 * keep what they have, and so nobody else may take that: one conflict can make the next.
 */
function conflictsOf(known: Map<string, KnownMember>, others: KnownDirectory['others'], members: PulledMember[]) {
  const emails = new Set(others.map(emailOf));
  const conflicts = new Set<string>();
  for (let before = -1; before < conflicts.size; ) {
    before = conflicts.size;
    const kept = [...conflicts].map((id) => known.get(id)).filter((member) => member?.isActive);
    const taken = new Set([...others, ...kept].map((member) => member?.staffNo));
    for (const member of members) {
      if (conflicts.has(member.id)) continue;
      const { id, email, staffNo } = member;
      if ((email && emails.has(emailOf(member))) || (staffNo && taken.has(staffNo))) conflicts.add(id);
      else taken.add(staffNo);
    }
  }
  return conflicts;
}

const activeIds = (rows: { rowId: string; id: string; isActive: boolean }[], pulled: { id: string }[]) => {
  const ids = new Set(pulled.map(({ id }) => id));
  return rows.filter(({ id, isActive }) => isActive && !ids.has(id)).map(({ rowId }) => rowId);
};

export function changesOf(known: KnownDirectory, pulled: PulledDirectory): DirectoryChanges {
  const departments = new Map(known.departments.map((department) => [department.id, department]));
  const members = new Map(known.members.map((member) => [member.id, member]));
  const people = pulled.members.map((member) => completed(member, members.get(member.id)));
  const conflicts = conflictsOf(members, known.others, people);
  return {
    departments: pulled.departments.filter((department) => {
      const present = departments.get(department.id);
      return !present || !isSameDepartment(present, department);
    }),
    members: people.filter((member) => {
      const present = members.get(member.id);
      return !conflicts.has(member.id) && !(present && isSameMember(present, member));
    }),
    retiredDepartments: activeIds(known.departments, pulled.departments),
    retiredMembers: activeIds(known.members, pulled.members),
    conflicts: [...conflicts],
  };
}

/** The counts hold departments and people together: a preview that changes anything never reads as if it didn't. */
export function summaryOf(
  known: KnownDirectory,
  pulled: PulledDirectory,
  changes: DirectoryChanges,
): DirectorySyncSummary {
  const present = (rows: { id: string }[]) => new Set(rows.map(({ id }) => id));
  const departments = present(known.departments);
  const members = present(known.members);
  const updated =
    changes.departments.filter(({ id }) => departments.has(id)).length +
    changes.members.filter(({ id }) => members.has(id)).length;
  return {
    created: changes.departments.length + changes.members.length - updated,
    updated,
    inactivated: changes.retiredDepartments.length + changes.retiredMembers.length,
    conflicts: changes.conflicts.length,
    departments: pulled.departments.length,
    members: pulled.members.length,
  };
}

const FEWEST = 5;

/** More than a tenth of the staff at once is rather a wrong setting outside than a summer. */
export const isAlarming = ({ members }: KnownDirectory, { retiredMembers }: DirectoryChanges) =>
  retiredMembers.length >= FEWEST && retiredMembers.length > members.filter(({ isActive }) => isActive).length / 10;
