import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import type { PgInsertValue, PgTable } from 'drizzle-orm/pg-core';
import type { Db } from '#service/database/db.ts';
import type { TransferPolicy } from '../../contract/student-import.ts';
import { classMemberships, students } from '../tables.ts';
import type { RowDecision } from './decide-rows.ts';

const MOST_ROWS_AT_ONCE = 1_000;

export async function insertMany<Table extends PgTable>(db: Db, table: Table, rows: PgInsertValue<Table>[]) {
  for (let from = 0; from < rows.length; from += MOST_ROWS_AT_ONCE) {
    await db.insert(table).values(rows.slice(from, from + MOST_ROWS_AT_ONCE));
  }
}

/** Carries out what was decided, with a handful of statements however long the list is. */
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
  const moving = updated.filter(({ entry }) => entry === 'TRANSFER' && transferPolicy === 'TRANSFER');
  const entering = [...updated.filter(({ entry }) => entry === 'JOIN'), ...moving];

  await insertMany(
    db,
    students,
    created.map(({ id, row }) => ({
      id,
      accountId,
      studentNo: row.studentNo ?? '',
      fullName: row.fullName ?? '',
      gender: row.gender as 'MALE' | null,
      academicGroup: row.academicGroup,
      residencyType: row.residencyType as 'DAY' | null,
      dormitory: row.dormitory,
      enrollmentStatus: 'ATTENDING' as const,
    })),
  );
  // Whoever else has a changed student open is told when saving: the version is another.
  const changed = updated.filter((decision) => Object.keys(decision.changes).length > 0 || moving.includes(decision));
  await db.execute(sql`
    update students set
      gender = coalesce(change.gender, students.gender),
      academic_group = coalesce(change."academicGroup", students.academic_group),
      residency_type = coalesce(change."residencyType", students.residency_type),
      dormitory = coalesce(change.dormitory, students.dormitory),
      version = version + 1
    from jsonb_to_recordset(${JSON.stringify(changed.map(({ student, changes }) => ({ id: student.id, ...changes })))})
      as change (id uuid, gender text, "academicGroup" text, "residencyType" text, dormitory text)
    where students.id = change.id`);

  const leaving = moving.map(({ student }) => student.otherClassMembershipId);
  await db.execute(sql`
    update class_memberships set status = 'LEFT', left_at = now(), version = version + 1
    where id = any(${sql.param(leaving)}::uuid[])`);
  const members = [...created, ...entering.map(({ student, newPositions }) => ({ id: student.id, newPositions }))];
  await insertMany(
    db,
    classMemberships,
    members.map(({ id, newPositions }) => ({ classId, classType, studentId: id, classPositions: newPositions ?? [] })),
  );
  const offices = updated.flatMap(({ student, newPositions }) =>
    student.membership && newPositions ? { id: student.membership.id, positions: newPositions } : [],
  );
  await db.execute(sql`
    update class_memberships set class_positions = change.positions, version = version + 1
    from jsonb_to_recordset(${JSON.stringify(offices)}) as change (id uuid, positions text[])
    where class_memberships.id = change.id`);
}
