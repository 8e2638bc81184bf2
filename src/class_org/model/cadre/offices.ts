import { LONGEST_TAG, MOST_TAGS } from '#roster/contract.ts';
import { normalizeClassPosition } from '#roster/model/class-positions.ts';
import { type CadreStore, getCadreAssignments, rolesOf } from './cadre-store.ts';

// The roster writes the offices of each student, the chart the students of each office. Either has what the other can't
// hold, so only what changes in one is changed in the other.

export interface OfficeHolder {
  id: string;
  classPositions: string[];
}

const without = (offices: Set<string>, others: Set<string>) => [...offices].filter((office) => !others.has(office));
const officesOf = ({ classPositions }: OfficeHolder) => new Set(classPositions.map(normalizeClassPosition));

/** The offices that a chart gives a student. */
const officesIn = (store: CadreStore | null, studentId: string): Set<string> =>
  new Set(
    store
      ? rolesOf(store)
          .filter((role) => getCadreAssignments(store.assignments, role).includes(studentId))
          .map(normalizeClassPosition)
      : [],
  );

function withAssignments(store: CadreStore, change: (office: string, studentIds: string[]) => string[]): CadreStore {
  let hasChanged = false;
  const changed = rolesOf(store).flatMap((role): [string, string[]][] => {
    const before = getCadreAssignments(store.assignments, role);
    const after = change(normalizeClassPosition(role), before);
    if (after.join() === before.join()) return [];
    hasChanged = true;
    return [[role, after]];
  });
  if (!hasChanged) return store;
  return { ...store, assignments: Object.fromEntries([...Object.entries(store.assignments), ...changed]) };
}

/** The chart after the roster has given or taken offices; the same one when that concerns none of its positions. */
export function followRoster(store: CadreStore, before: OfficeHolder[], after: OfficeHolder[]): CadreStore {
  const former = new Map(before.map((student) => [student.id, officesOf(student)]));
  const changes = after.map((student) => {
    const [had, has] = [former.get(student.id) ?? new Set<string>(), officesOf(student)];
    return { id: student.id, given: without(has, had), taken: without(had, has) };
  });
  return withAssignments(store, (office, studentIds) => {
    const taken = changes.filter((student) => student.taken.includes(office)).map(({ id }) => id);
    const given = changes.filter((student) => student.given.includes(office)).map(({ id }) => id);
    return [...new Set([...studentIds.filter((id) => !taken.includes(id)), ...given])];
  });
}

/** A position that is new in the chart is held by those who hold it in the roster. */
export function withKnownHolders(store: CadreStore, former: CadreStore | null, members: OfficeHolder[]): CadreStore {
  const known = new Set(former && rolesOf(former).map(normalizeClassPosition));
  const holders = members.map((student) => ({ id: student.id, offices: officesOf(student) }));
  return withAssignments(store, (office, studentIds) => {
    if (known.has(office)) return studentIds;
    return [...new Set([...studentIds, ...holders.filter(({ offices }) => offices.has(office)).map(({ id }) => id)])];
  });
}

/** The members whose offices in the roster change with the chart, as they are then. */
export function followChart<Member extends OfficeHolder>(
  members: Member[],
  former: CadreStore | null,
  store: CadreStore,
): Member[] {
  return members.flatMap((member) => {
    const [had, has] = [officesIn(former, member.id), officesIn(store, member.id)];
    const taken = without(had, has);
    const kept = member.classPositions.filter((name) => !taken.includes(normalizeClassPosition(name)));
    const given = without(has, new Set([...had, ...officesOf(member)])).filter((name) => name.length <= LONGEST_TAG);
    const classPositions = [...kept, ...given.slice(0, Math.max(0, MOST_TAGS - kept.length))];
    return classPositions.join() === member.classPositions.join() ? [] : [{ ...member, classPositions }];
  });
}
