/*
 * Fills a sample class with a ready officer chart. Students are given by their place in
 * studentIds, roles by the words in DEPARTMENTS, and dates by days counted back from now;
 * sampleChart turns these tables into one CadreStore and hands it to saveChart in a single save.
 */
import { eq } from 'drizzle-orm';
import type { SampleClass } from '#roster/service/sample.ts';
import { students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { type CadreAssignments, type CadreStore, INITIAL_NODE_ID } from '../../model/cadre/cadre-store.ts';
import { saveChart } from './cadre-chart.ts';

const DAY_MS = 86_400_000;
/**
 * The names are split at the spaces, and the position of a department gives its id, so the first
 * one becomes department-1.
 */
const DEPARTMENTS = [
  ['班委会', '班长 副班长 团支书 纪律委员'],
  ['学习部', '学习委员 语文科代表 数学科代表 英语科代表 物理科代表 历史科代表'],
  ['生活部', '生活委员 卫生委员 劳动委员 心理委员'],
  ['文体部', '文娱委员 体育委员 宣传委员 电教委员'],
] as const;

/** Positions that the roster of the sample does not know, with the places of their holders in it. */
const APPOINTED = { 团支书: [4], 历史科代表: [7, 16], 宣传委员: [10] };
const DUTIES = {
  班长: '主持班会，每周五向班主任汇报班级情况。',
  纪律委员: '维持自习秩序，登记迟到和早退。',
  卫生委员: '安排值日，放学后检查地面、黑板和门窗。',
};
/**
 * Newest first, and the history keeps this order. Days and place make the id of an entry, such as
 * 3-16, so no two rows may share both.
 */
const CHANGES = [
  { daysAgo: 3, action: 'appointed', role: '历史科代表', place: 16 },
  { daysAgo: 6, action: 'removed', role: '心理委员', place: 22 },
  { daysAgo: 17, action: 'appointed', role: '宣传委员', place: 10 },
  { daysAgo: 31, action: 'appointed', role: '团支书', place: 4 },
] as const;

/** Offices in four departments, one of them vacant, and the officers of two earlier terms. */
export async function sampleChart(db: Db, { accountId, classId, className, teacherId, studentIds }: SampleClass) {
  // The cast assumes that the place is filled, so the list must reach the highest one used: with
  // 18 roles the second snapshot ends at 17 * 2 + 1 = 35, which takes 36 students.
  const idAt = (place: number) => studentIds[place] as string;
  const before = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();
  const nameOf = async (place: number) =>
    (
      await db
        .select({ name: students.fullName })
        .from(students)
        .where(eq(students.id, idAt(place)))
    )[0]?.name ?? '';
  const assignments: CadreAssignments = Object.fromEntries(
    Object.entries(APPOINTED).map(([role, places]) => [role, places.map(idAt)]),
  );
  const history: CadreStore['history'] = [];
  for (const { daysAgo, action, role, place } of CHANGES) {
    const entry = { studentId: idAt(place), studentName: await nameOf(place), at: before(daysAgo) };
    history.push({ id: `${daysAgo}-${place}`, role, action, ...entry });
  }
  const roles = DEPARTMENTS.flatMap(([, names]) => names.split(' '));
  // The two snapshots share no student: term 0 takes the even places and term 1 the odd ones, so
  // the role at index 3 goes to place 6 in one and to place 7 in the other.
  const store: CadreStore = {
    version: 3,
    initialNode: { id: INITIAL_NODE_ID, label: className, annotation: '每月第一次班会述职' },
    groups: DEPARTMENTS.map(([label, names], index) => ({
      id: `department-${index + 1}`,
      label,
      roles: names.split(' '),
      parentId: INITIAL_NODE_ID,
      annotation: '',
    })),
    customRoles: [],
    assignments,
    roleMeta: Object.fromEntries(
      Object.entries(DUTIES).map(([role, description]) => [
        role,
        { description, startDate: before(60).slice(0, 10), endDate: '' },
      ]),
    ),
    history,
    snapshots: [60, 240].map((days, term) => ({
      id: `term-${days}`,
      name: `${className} · ${new Date(before(days)).toLocaleDateString('zh-CN')}`,
      createdAt: before(days),
      assignments: Object.fromEntries(roles.map((role, index) => [role, [idAt(index * 2 + term)]])),
    })),
  };
  await saveChart(db, { account: { id: accountId }, user: { id: teacherId } }, classId, { expectedVersion: 0, store });
}
