import { LONGEST_TAG, MOST_TAGS } from '#roster/contract.ts';
import { normalizeClassPosition } from '#roster/model/class-positions.ts';
import { type CadreStore, getCadreAssignments, rolesOf } from './cadre-store.ts';
import { addCadreRole, editCadreNode } from './edit-cadre-store.ts';

// Who holds which office is kept twice: with each student in the roster, and with each position in the chart. Neither
// has room for all that the other holds. So a change in one is repeated in the other, and everything else there stays.

export interface OfficeHolder {
  id: string;
  classPositions: string[];
}

const without = (offices: Set<string>, others: Set<string>) => [...offices].filter((office) => !others.has(office));
const fitsRoster = (role: string) => normalizeClassPosition(role).length <= LONGEST_TAG;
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

function withAssignments(store: CadreStore, change: (role: string, studentIds: string[]) => string[]): CadreStore {
  let hasChanged = false;
  const changed = rolesOf(store).flatMap((role): [string, string[]][] => {
    const before = getCadreAssignments(store.assignments, role);
    const after = change(role, before);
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
  return withAssignments(store, (role, studentIds) => {
    const office = normalizeClassPosition(role);
    const taken = changes.filter((student) => student.taken.includes(office)).map(({ id }) => id);
    const given = changes.filter((student) => student.given.includes(office)).map(({ id }) => id);
    return [...new Set([...studentIds.filter((id) => !taken.includes(id)), ...given])];
  });
}

function holdersIn(members: OfficeHolder[]) {
  const holders = members.map((student) => ({ id: student.id, offices: officesOf(student) }));
  return (role: string) =>
    holders.filter(({ offices }) => offices.has(normalizeClassPosition(role))).map(({ id }) => id);
}

/** The chart with the appointments of the roster, but for positions whose names are too long for it. */
export function heldInRoster(store: CadreStore, members: OfficeHolder[]): CadreStore {
  const holdersOf = holdersIn(members);
  return withAssignments(store, (role, studentIds) => (fitsRoster(role) ? holdersOf(role) : studentIds));
}

/** 数学科代表 and its like join the chart's department for studies; others, as 领读员, the class's own positions. */
const isSubjectOffice = (office: string) => /[科课]代表$/.test(office);
const OWN_POSITIONS = 'custom';

/** A first chart with every office that somebody holds in the roster: what the chart lacks is added to it. */
export function withRosterOffices(store: CadreStore, members: OfficeHolder[]): CadreStore {
  const known = new Set(rolesOf(store).map(normalizeClassPosition));
  const missing = without(new Set(members.flatMap((member) => [...officesOf(member)])), known);
  const hasGroup = ({ groups }: CadreStore, wanted: string) => groups.some(({ id }) => id === wanted);
  return missing.reduce((chart, office) => {
    if (isSubjectOffice(office) && hasGroup(chart, 'learning')) return addCadreRole(chart, 'learning', office);
    const above = chart.initialNode?.id ?? null;
    const withGroup = hasGroup(chart, OWN_POSITIONS)
      ? chart
      : editCadreNode(chart, above ? 'child' : 'independent', above, '自定义岗位', OWN_POSITIONS);
    return addCadreRole(withGroup, OWN_POSITIONS, office);
  }, store);
}

/** Adds the holders that the service has found for a chart that it was sent. */
export function withGainedHolders(store: CadreStore, sent: CadreStore, answered: CadreStore | null): CadreStore {
  if (!answered) return store;
  return withAssignments(store, (role, studentIds) => {
    const known = getCadreAssignments(sent.assignments, role);
    const gained = getCadreAssignments(answered.assignments, role).filter((id) => !known.includes(id));
    return [...new Set([...studentIds, ...gained])];
  });
}

/** A position that is new in the chart is held by those who hold it in the roster. */
export function withKnownHolders(store: CadreStore, former: CadreStore | null, members: OfficeHolder[]): CadreStore {
  const known = new Set(former && rolesOf(former));
  const holdersOf = holdersIn(members);
  return withAssignments(store, (role, studentIds) =>
    known.has(role) ? studentIds : [...new Set([...studentIds, ...holdersOf(role)])],
  );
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
    const given = without(has, new Set([...had, ...officesOf(member)])).filter(fitsRoster);
    const classPositions = [...kept, ...given.slice(0, Math.max(0, MOST_TAGS - kept.length))];
    return classPositions.join() === member.classPositions.join() ? [] : [{ ...member, classPositions }];
  });
}
