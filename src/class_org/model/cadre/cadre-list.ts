/*
 * Flattens the department tree of a store into table rows, one per position, with totals for the
 * chart. The store is validated first: that way each department is reached exactly once, while a
 * circle or an unknown parent would silently drop departments from the rows. The walk starts below
 * the class, goes on to the departments that stand alone, and hands each row the path that led to
 * it.
 */
import {
  type CadreGroup,
  type CadreInitialNode,
  type CadreStore,
  getCadreAssignments,
  getCadreRoleMeta,
  validateCadreStore,
} from './cadre-store.ts';
import { nameOfStudent } from './chart-layout.ts';

export interface CadreListDocument {
  initialNode: CadreInitialNode | null;
  rows: CadreListRow[];
  departmentCount: number;
  roleCount: number;
  /** Somebody with two positions counts twice. */
  assignedCount: number;
}

export interface CadreListRow {
  /** From the uppermost department down to the row's own. */
  departmentSegments: Pick<CadreGroup, 'id' | 'label' | 'annotation'>[];
  /** null for a department without positions. */
  role: string | null;
  responsibility: string;
  /** Empty until the term has been entered. */
  startDate: string;
  endDate: string;
  studentNames: string[];
  assignedCount: number;
}

export const NO_RESPONSIBILITY = '未填写岗位职责';

/** The chart as a table. Throws, in words for the teacher, when the store breaks a rule. */
export function buildCadreListDocument(
  store: CadreStore,
  studentNames: ReadonlyMap<string, string>,
): CadreListDocument {
  validateCadreStore(store);
  const { initialNode, groups, assignments, roleMeta } = store;

  function rowOf(departmentSegments: CadreGroup[], role: string): CadreListRow {
    // For a position without an entry, getCadreRoleMeta would give today as the start. The term is
    // therefore read from it just where an entry exists, and stays empty otherwise; the default
    // description is still used below.
    const term = Object.hasOwn(roleMeta, role) ? getCadreRoleMeta(roleMeta, role) : { startDate: '', endDate: '' };
    const studentIds = getCadreAssignments(assignments, role);
    return {
      departmentSegments,
      role,
      responsibility: getCadreRoleMeta(roleMeta, role).description.trim() || NO_RESPONSIBILITY,
      startDate: term.startDate,
      endDate: term.endDate,
      studentNames: studentIds.map((id) => nameOfStudent(studentNames, id)),
      assignedCount: studentIds.length,
    };
  }
  function rowsBelow(parentId: string | null, above: CadreGroup[]): CadreListRow[] {
    return groups
      .filter((group) => group.parentId === parentId)
      .flatMap((group) => {
        const path = [...above, group];
        const own = group.roles.map((role) => rowOf(path, role));
        const empty = {
          role: null,
          responsibility: '',
          startDate: '',
          endDate: '',
          studentNames: [],
          assignedCount: 0,
        };
        // A department without positions gets one row with role null, or it would be missing from
        // the table. Its own rows come before those of the departments below it.
        return [...(own.length > 0 ? own : [{ departmentSegments: path, ...empty }]), ...rowsBelow(group.id, path)];
      });
  }
  const rows = [...(initialNode ? rowsBelow(initialNode.id, []) : []), ...rowsBelow(null, [])];
  return {
    initialNode,
    rows,
    departmentCount: groups.length,
    roleCount: rows.filter(({ role }) => role !== null).length,
    assignedCount: rows.reduce((total, { assignedCount }) => total + assignedCount, 0),
  };
}
