/*
 * Splits the decisions into those that create a student and those that name an existing one, then
 * writes the students first and their class memberships after them. Ids of new students are made
 * before the first statement, so both inserts can use them without reading anything back. Old
 * memberships are ended before new ones are inserted. Each statement takes its rows from a list,
 * and an empty list touches nothing.
 */
import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { TransferPolicy } from '../../contract/student-import.ts';
import type { RowDecision } from './decide-rows.ts';

/**
 * Carries out what was decided, with a handful of statements however long the list is. The rows travel as JSON: a
 * statement that names ten thousand students cell by cell takes a second to write, while the service answers nobody.
 */
export async function writeStudents(
  db: Db,
  { accountId, classId, classType }: { accountId: string; classId: string; classType: 'CLASS' | 'CLUB' },
  decisions: RowDecision[],
  transferPolicy: TransferPolicy | undefined,
) {
  const created = decisions.flatMap(({ action, row, newPositions }) =>
    action === 'CREATED' ? { id: randomUUID() as string, row, newPositions } : [],
  );
  const updated = decisions.flatMap(({ student, ...decision }) => (student ? { ...decision, student } : []));
  // Both the decision and the policy must say so: with `KEEP` or no policy, the student stays in
  // the other class and gets no membership here.
  const isMoving = ({ entry }: Pick<RowDecision, 'entry'>) => entry === 'TRANSFER' && transferPolicy === 'TRANSFER';

  await db.execute(sql`
    insert into students
      (id, account_id, student_no, full_name, gender, academic_group, residency_type, dormitory, enrollment_status)
    select id, ${accountId}, "studentNo", "fullName", gender, "academicGroup", "residencyType", dormitory, 'ATTENDING'
    from json_to_recordset(${JSON.stringify(created.map(({ id, row }) => ({ ...row, id })))}) as student (
      id uuid, "studentNo" text, "fullName" text, gender text, "academicGroup" text, "residencyType" text, dormitory text
    )`);
  // Whoever else has a changed student open is told when saving: the version is another.
  const changed = updated.filter(
    (decision) => Object.keys(decision.changes).length > 0 || isMoving(decision) || decision.student.isProvisional,
  );
  // A field missing from `changes` arrives as null, and `coalesce` then keeps the stored value. So
  // an import can fill or replace a field but not empty it.
  await db.execute(sql`
    update students set
      gender = coalesce(change.gender, students.gender),
      academic_group = coalesce(change."academicGroup", students.academic_group),
      residency_type = coalesce(change."residencyType", students.residency_type),
      dormitory = coalesce(change.dormitory, students.dormitory),
      status = 'ACTIVE',
      archived_at = null,
      version = version + 1
    from jsonb_to_recordset(${JSON.stringify(changed.map(({ student, changes }) => ({ id: student.id, ...changes })))})
      as change (id uuid, gender text, "academicGroup" text, "residencyType" text, dormitory text)
    where students.id = change.id`);

  // A class that comes back from the recycle bin doesn't list whose file was taken up.
  const takenUp = updated.filter(({ student }) => student.isLeftOver).map(({ student }) => student.id);
  await db.execute(sql`
    update class_memberships set status = 'LEFT', version = version + 1
    where student_id = any(${sql.param(takenUp)}::uuid[]) and status = 'ARCHIVED'`);
  // An id that is null matches no membership in the statement below.
  const leaving = updated.filter(isMoving).map(({ student }) => student.otherClassMembershipId);
  await db.execute(sql`
    update class_memberships set status = 'LEFT', left_at = now(), version = version + 1
    where id = any(${sql.param(leaving)}::uuid[])`);
  // `newPositions` of those who enter goes into the new membership; for those who already have one
  // here it is written by the last statement.
  const entering = updated.filter((decision) => decision.entry === 'JOIN' || isMoving(decision));
  const members = [
    ...created.map(({ id, newPositions }) => ({ id, positions: newPositions })),
    ...entering.map(({ student, newPositions }) => ({ id: student.id, positions: newPositions })),
  ];
  await db.execute(sql`
    insert into class_memberships (class_id, class_type, student_id, class_positions)
    select ${classId}, ${classType}, id, coalesce(positions, '{}')
    from json_to_recordset(${JSON.stringify(members)}) as member (id uuid, positions text[])`);
  // An empty list still counts as given and clears the positions; only a missing one leaves them
  // alone.
  const offices = updated.flatMap(({ student, newPositions }) =>
    student.membership && newPositions ? { id: student.membership.id, positions: newPositions } : [],
  );
  await db.execute(sql`
    update class_memberships set class_positions = change.positions, version = version + 1
    from jsonb_to_recordset(${JSON.stringify(offices)}) as change (id uuid, positions text[])
    where class_memberships.id = change.id`);
}
