/*
 * Ties the HTTP routes of classes, students and avatars to the functions that do the work, then
 * lets three more modules add their own routes to the same `api`. The options of a route state the
 * access it needs and the shape of its input, and the handler passes the parsed values on. Where a
 * right depends on a class named in the body, or on how much of a student may be seen, the handler
 * asks for it before it goes on. Transfer, archiving, restoring and deletion of a student each
 * write their audit entry here, after the work has succeeded.
 */
import * as z from 'zod/mini';
import { keepChartInStep } from '#class_org/service/cadre/cadre-chart.ts';
import { audit } from '#service/audit.ts';
import type { Api } from '#service/endpoint.ts';
import { account, inAccount, inClass, ofClass, ofStudent } from '#service/endpoint-options.ts';
import { fail } from '#service/fail.ts';
import { FileBody } from '#service/receive-file.ts';
import { can, demand } from '#service/rights.ts';
import { sendFile } from '#service/send-file.ts';
import { cockpitQuery } from '../contract/roster-overview.ts';
import {
  STUDENT_AVATAR_MAX_BYTES,
  STUDENT_AVATAR_TYPES,
  studentAvatarChange,
  studentAvatarsQuery,
} from '../contract/student-avatar.ts';
import {
  basicInfoChange,
  classPatch,
  classPositionsChange,
  newClass,
  studentArchiving,
  studentDeletion,
  studentRestoring,
  studentTransfer,
  versionAndReason,
  versionOnly,
} from '../contract.ts';
import { listRecycledClasses, purgeClass, recycleClass, restoreClass } from './class-recycle-bin.ts';
import { classContext, createClass, listClasses, renameClass } from './classes.ts';
import { guardianEndpoints } from './guardian-endpoints.ts';
import { protectedEndpoints } from './protected-endpoints.ts';
import type { Forgetting } from './remove-students.ts';
import { type ReadSection, rosterOverview } from './roster-overview.ts';
import { changeAvatar, changePhoto, listAvatars, photoOf } from './student-avatars.ts';
import { studentImportEndpoints } from './student-import/endpoints.ts';
import { archiveStudent, deleteStudent, restoreStudent, transferStudent } from './student-moves.ts';
import { demandForStudent, demandForStudentFile, inStudentFile, mayInStudentFile } from './student-rights.ts';
import { changeBasicInfo, changeClassPositions, getStudent, listStudents, withoutFamily } from './students.ts';

const ROSTER = '/api/kelvo/v1/roster';

/** What the areas that stand on the roster add to it. */
export interface OtherAreas {
  /**
   * Read by the roster overview alone, which gets them together with the class and the query.
   */
  sections: ReadSection[];
  /**
   * Handed to the two routes that remove for good: purging a class and permanently deleting a
   * student. Recycling and archiving do without them.
   */
  forgettings: Forgetting[];
}

/**
 * Takes the other areas first and the `api` second, so that a caller can settle the areas once and
 * pass on a function that needs nothing but the `api`.
 */
export const rosterEndpoints = (others: OtherAreas) => (api: Api) => {
  classEndpoints(api, others);
  studentEndpoints(api, others);
  avatarEndpoints(api);
  protectedEndpoints(api);
  guardianEndpoints(api);
  studentImportEndpoints(api);
};

function classEndpoints(api: Api, { forgettings }: OtherAreas) {
  api.get(`${ROSTER}/classes`, account, ({ db, ctx }) => listClasses(db, ctx));
  api.post(`${ROSTER}/classes`, { ...inAccount('CLASS_CREATE'), body: newClass }, ({ db, ctx, body }) =>
    createClass(db, { accountId: ctx.account.id, userId: ctx.user.id }, body),
  );

  const oneClass = `${ROSTER}/classes/:classId`;
  api.get(`${oneClass}/context`, ofClass, ({ db, ctx, params }) => classContext(db, ctx, params.classId));
  api.patch(oneClass, { ...inClass('SPACE_EDIT'), body: classPatch }, ({ db, ctx, params, body }) =>
    renameClass(db, ctx, params.classId, body),
  );

  // A school gives a reason and empties the class first; a teacher may delete a class of their own as it is.
  api.post(
    `${oneClass}/archive`,
    { ...inClass('SPACE_ARCHIVE'), body: versionAndReason },
    ({ db, ctx, params, body }) => recycleClass(db, ctx, params.classId, body),
  );
  api.post(`${oneClass}/delete`, { ...inClass('SPACE_ARCHIVE'), body: versionOnly }, ({ db, ctx, params, body }) => {
    // The right alone does not settle it. This body carries no reason, so an account of any kind
    // but PERSONAL is turned away before `recycleClass` runs, and has to use `/archive`, which
    // ends in the same function.
    if (ctx.account.kind !== 'PERSONAL') fail(403, 'FORBIDDEN', '删除学校的班级时，请填写原因');
    return recycleClass(db, ctx, params.classId, body);
  });

  // The bin knows itself who may open it: in it a class is out of reach for everything else.
  api.get(`${ROSTER}/classes-recycle-bin`, account, ({ db, ctx }) => listRecycledClasses(db, ctx));
  api.post(`${oneClass}/restore`, { ...ofClass, body: versionOnly }, ({ db, ctx, params, body }) =>
    restoreClass(db, ctx, params.classId, body.expectedVersion),
  );
  // Takes the same options as restoring, but also passes on the forgettings, so that the other
  // areas take part when a class goes for good.
  api.post(`${oneClass}/purge`, { ...ofClass, body: versionOnly }, ({ db, ctx, params, body }) =>
    purgeClass(db, ctx, params.classId, body.expectedVersion, forgettings),
  );
}

function studentEndpoints(api: Api, { sections, forgettings }: OtherAreas) {
  // Without `status` the list is that of the active students; `?status=ARCHIVED` gives the
  // archived ones, and any other value fails the schema.
  const listed = z.object({ status: z._default(z.enum(['ACTIVE', 'ARCHIVED']), 'ACTIVE') });
  api.get(
    `${ROSTER}/classes/:classId/students`,
    { ...inClass('MEMBER_VIEW'), query: listed },
    ({ db, params, query }) => listStudents(db, params.classId, query.status),
  );
  // `params` stands after the spread and so replaces any that `inClass` brings: both ids must be
  // UUIDs. The change goes in as a callback, which leaves it to `keepChartInStep` when to run it.
  api.patch(
    `${ROSTER}/classes/:classId/students/:studentId/class-positions`,
    {
      ...inClass('MEMBER_MANAGE'),
      params: z.object({ classId: z.uuid(), studentId: z.uuid() }),
      body: classPositionsChange,
    },
    ({ db, ctx, params: { classId, studentId }, body }) =>
      keepChartInStep(db, ctx, classId, () => changeClassPositions(db, classId, studentId, body)),
  );

  api.get(
    '/api/kelvo/v1/student-profile/classes/:classId/roster-overview',
    { ...inClass('MEMBER_VIEW'), query: cockpitQuery },
    ({ db, ctx, params, query }) => rosterOverview(db, ctx, sections, params.classId, query),
  );

  const oneStudent = `${ROSTER}/students/:studentId`;
  // Shared by the five routes below that change a student. It asks about the student in the path
  // and knows nothing of a target class in the body.
  const forManagers = inStudentFile('MEMBER_MANAGE');
  // Two questions with different outcomes. Failing the first refuses the request; failing only the
  // second still gives the student, but without the family. Whoever adds private fields to
  // `getStudent` must see that `withoutFamily` drops them too.
  api.get(oneStudent, ofStudent, async ({ db, ctx, params: { studentId } }) => {
    await demandForStudent(db, ctx, 'MEMBER_VIEW', studentId);
    const student = await getStudent(db, studentId);
    return (await mayInStudentFile(db, ctx, 'MEMBER_VIEW', studentId)) ? student : withoutFamily(student);
  });
  api.patch(`${oneStudent}/basic-info`, { ...forManagers, body: basicInfoChange }, ({ db, ctx, params, body }) =>
    changeBasicInfo(db, ctx, params.studentId, body),
  );

  api.post(`${oneStudent}/transfer`, { ...forManagers, body: studentTransfer }, async ({ db, ctx, params, body }) => {
    // `forManagers` has judged the student, not the class that is to receive them. `can` is used
    // instead of `demand` so that the refusal can carry its own message.
    if (!(await can(db, ctx, 'MEMBER_MANAGE', { classId: body.targetClassId }))) {
      fail(403, 'FORBIDDEN', '你不能管理目标班级，请联系学校管理员转班');
    }
    // The chart kept in step is that of the target class. If the transfer throws, the audit line
    // is not reached, so no entry tells of a move that did not happen.
    await keepChartInStep(db, ctx, body.targetClassId, () => transferStudent(db, params.studentId, body));
    await audit(db, ctx, { action: 'STUDENT_TRANSFERRED', target: params.studentId, reason: body.reason });
  });
  api.post(`${oneStudent}/archive`, { ...forManagers, body: studentArchiving }, async ({ db, ctx, params, body }) => {
    await archiveStudent(db, params.studentId, body.expectedStudentVersion);
    await audit(db, ctx, { action: 'STUDENT_ARCHIVED', target: params.studentId, reason: body.reason });
  });
  api.post(`${oneStudent}/restore`, { ...forManagers, body: studentRestoring }, async ({ db, ctx, params, body }) => {
    // The class to return to comes from the body, so the right there is asked for separately, and
    // before anything is restored.
    await demand(db, ctx, 'MEMBER_MANAGE', { classId: body.targetClassId });
    await restoreStudent(db, ctx, params.studentId, body);
    await audit(db, ctx, { action: 'STUDENT_RESTORED', target: params.studentId, reason: body.reason });
  });
  api.post(
    `${oneStudent}/permanent-delete`,
    { ...forManagers, body: studentDeletion },
    async ({ db, ctx, params, body }) => {
      await deleteStudent(db, params.studentId, body, forgettings);
      // Needs only the id from the path, so nothing has to be read from the student who has just
      // been deleted.
      await audit(db, ctx, { action: 'STUDENT_DELETED', target: params.studentId });
    },
  );
}

function avatarEndpoints(api: Api) {
  api.get(`${ROSTER}/student-avatars`, { ...account, query: studentAvatarsQuery }, ({ db, ctx, query }) =>
    listAvatars(db, ctx, query.studentIds),
  );
  const avatar = `${ROSTER}/students/:studentId/avatar`;
  api.get(avatar, ofStudent, async ({ db, ctx, params: { studentId } }) => {
    await demandForStudent(db, ctx, 'MEMBER_VIEW', studentId);
    // Asks the list function for a single id and takes the first answer. Within this handler
    // `avatar` is the picture; outside it, the path.
    const [avatar] = await listAvatars(db, ctx, [studentId]);
    return avatar;
  });
  api.patch(
    avatar,
    { ...inStudentFile('MEMBER_MANAGE'), body: studentAvatarChange },
    ({ db, params: { studentId }, body }) => changeAvatar(db, studentId, body),
  );

  // Holds the size limit and the accepted types from the contract, and serves as the `body` of the
  // upload in place of a schema.
  const photo = new FileBody(STUDENT_AVATAR_MAX_BYTES, STUDENT_AVATAR_TYPES);
  api.put(
    `${avatar}/content`,
    {
      ...ofStudent,
      // Stands after the spread, so it replaces any `right` that `ofStudent` brings.
      right: ({ db, ctx, params }) => demandForStudentFile(db, ctx, 'MEMBER_MANAGE', params.studentId),
      body: photo,
    },
    ({ db, ctx, params, body }) => changePhoto(db, ctx, params.studentId, body),
  );
  // `photoOf` is awaited before `sendFile` is called: if it throws, nothing has been written to
  // the reply yet.
  api.get(
    `${avatar}/content`,
    { ...inStudentFile('MEMBER_VIEW'), raw: true },
    async ({ db, params: { studentId }, reply }) => sendFile(db, reply, await photoOf(db, studentId)),
  );
}
