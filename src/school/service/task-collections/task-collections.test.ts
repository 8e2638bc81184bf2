/*
 * Runs the client functions against a test service and checks states, rights and versions from the
 * user's side. The four teachers, the school and the student are made once in `beforeAll` and
 * shared by the tests. `as` switches the user for the calls after it. A project passed to a write
 * stands for the version it was read at, so an older copy can be stale.
 */
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  addTaskParticipant,
  appendTaskOutcome,
  appendTaskRecord,
  createTaskCollection,
  getTaskCollection,
  listCompetitionsAndActivities,
  listTaskCollections,
  transitionTaskCollection,
} from '../../client/task-collections.ts';
import type { TaskCollectionStatus } from '../../contract/task-collections.ts';

const service = runTestService();
let people: Record<'admin' | 'maker' | 'homeroom' | 'other', BuiltTeacher>;
let accountId: string;
let studentId: string;

const as = (who: keyof typeof people) => signInAs(service, people[who], accountId);
const draft = { kind: 'COMPETITION', title: '数学建模', category: null, description: null } as const;
/**
 * Each move here also sets the phase to SUMMARY, away from the NOTICE that a new one has.
 */
const to = (targetStatus: TaskCollectionStatus) =>
  ({ targetStatus, targetPhase: 'SUMMARY', reason: '推进项目' }) as const;

beforeAll(async () => {
  const [admin, maker, homeroom, other] = await Promise.all(Array.from({ length: 4 }, () => buildTeacher(service.db)));
  people = { admin, maker, homeroom, other } as typeof people;
  const { maker: first, homeroom: second, other: third } = people;
  ({ accountId } = await buildSchool(service.db, { admin: people.admin, teachers: [first, second, third] }));
  const classId = await buildClass(service.db, accountId, people.homeroom);
  studentId = await buildStudent(service.db, accountId, classId);
});

test('a project is handed in, approved by an administrator, and closed', async () => {
  as('maker');
  let project = await createTaskCollection(draft);
  expect(project).toMatchObject({ status: 'DRAFT', phase: 'NOTICE', participantCount: 0 });
  // The maker's standing would do, but a draft takes no entries: 409, not 403.
  await expect(appendTaskRecord(project, 'NOTICE', '还没有开始')).rejects.toMatchObject({ status: 409 });
  project = await transitionTaskCollection(project, to('PENDING_REVIEW'));
  // Approval needs APPROVE, and the maker has only SEE and LEAD.
  await expect(transitionTaskCollection(project, to('ACTIVE'))).rejects.toMatchObject({ status: 403 });
  as('admin');
  await transitionTaskCollection(project, to('ACTIVE'));
  as('maker');
  // The administrator's move raised the version, so the maker needs a fresh copy for the moves
  // that follow.
  project = await getTaskCollection(project.id);
  // CLOSING can't be skipped: `stepBetween` finds no step from ACTIVE to CLOSED.
  await expect(transitionTaskCollection(project, to('CLOSED'))).rejects.toMatchObject({ status: 409 });
  project = await transitionTaskCollection(await transitionTaskCollection(project, to('CLOSING')), to('CLOSED'));
  project = await transitionTaskCollection(project, to('ARCHIVED'));
  // Coming back it counts as approved: that is for an administrator to say.
  expect(project.allowedActions).toEqual([]);
  await expect(transitionTaskCollection(project, to('ACTIVE'))).rejects.toMatchObject({ status: 403 });
});

test('what two teachers add at once is kept; every other write names the present version', async () => {
  as('admin');
  const draftedByAdmin = await createTaskCollection({ ...draft, kind: 'ACTIVITY' });
  const running = await transitionTaskCollection(
    await transitionTaskCollection(draftedByAdmin, to('PENDING_REVIEW')),
    to('ACTIVE'),
  );
  // This copy still has the version from before the two moves. Participants can be added in
  // ACTIVE, so the version alone is what fails.
  await expect(addTaskParticipant(draftedByAdmin, studentId)).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  const { participants } = await addTaskParticipant(running, studentId);
  expect(participants).toMatchObject([{ studentId }]);

  as('homeroom'); // of the student: she sees the project, adds to it, and moves nothing
  const seen = await getTaskCollection(running.id);
  expect(seen.allowedActions).toEqual(['APPEND_RECORD', 'APPEND_DOCUMENT', 'APPEND_OUTCOME']);
  await appendTaskRecord(seen, 'SUBMISSION', '提交了初稿');
  // `seen` is now one version behind, as the record raised it. An append allows that, and the
  // outcome goes in beside the record.
  const { records, outcomes } = await appendTaskOutcome(seen, '校级一等奖');
  expect(records).toMatchObject([{ phase: 'SUBMISSION', content: '提交了初稿' }]);
  expect(outcomes).toMatchObject([{ title: '校级一等奖', status: '待审核' }]);
  // The outcome added above doesn't count as a record.
  expect(await listCompetitionsAndActivities()).toMatchObject([
    { id: running.id, participantCount: 1, recordCount: 1 },
  ]);

  as('other');
  expect(await listTaskCollections()).toEqual([]);
  await expect(getTaskCollection(running.id)).rejects.toMatchObject({ status: 404 });
  const own = await createTaskCollection(draft);
  // As maker the teacher may manage the participants of this draft; the refusal comes from
  // `holdSeenStudent`, which looks at the student.
  await expect(addTaskParticipant(own, studentId)).rejects.toMatchObject({ status: 403 });
});

test('in a personal account its owner does everything', async () => {
  // Without the school's id this signs in to the teacher's personal account, where the owner has
  // all three standings.
  signInAs(service, people.other);
  const project = await transitionTaskCollection(await createTaskCollection(draft), to('PENDING_REVIEW'));
  expect((await transitionTaskCollection(project, to('ACTIVE'))).allowedActions).toContain('TRANSITION');
});

test('who takes a student into a club of his own sees none of her projects', async () => {
  as('admin');
  const drafted = await createTaskCollection(draft);
  const project = await transitionTaskCollection(
    await transitionTaskCollection(drafted, to('PENDING_REVIEW')),
    to('ACTIVE'),
  );
  await addTaskParticipant(project, studentId);
  const clubId = await buildClass(service.db, accountId, people.other, { name: '棋社', type: 'CLUB' });
  // The club becomes a second class of the student. Its teacher now teaches a class with her in
  // it, yet `keepsFile` in `isSeen` leaves that class out.
  await service.db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId });
  // Looks for this one project, as the lists may hold others too.
  const seen = async () => (await listCompetitionsAndActivities()).some(({ id }) => id === project.id);
  as('other');
  expect(await seen()).toBe(false);
  as('homeroom');
  expect(await seen()).toBe(true);
});
