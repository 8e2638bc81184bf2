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
import { demandForStudent, demandForStudentFile, mayInStudentFile } from './student-rights.ts';
import { changeBasicInfo, changeClassPositions, getStudent, listStudents, withoutFamily } from './students.ts';

const ROSTER = '/api/kelvo/v1/roster';

/** What the areas that stand on the roster add to it. */
export interface OtherAreas {
  sections: ReadSection[];
  forgettings: Forgetting[];
}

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
  api.post(`${oneClass}/archive`, { ...ofClass, body: versionAndReason }, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'SPACE_ARCHIVE', params);
    return recycleClass(db, ctx, params.classId, body);
  });
  api.post(`${oneClass}/delete`, { ...ofClass, body: versionOnly }, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'SPACE_ARCHIVE', params);
    if (ctx.account.kind !== 'PERSONAL') fail(403, 'FORBIDDEN', '删除学校的班级时，请填写原因');
    return recycleClass(db, ctx, params.classId, body);
  });

  // The bin knows itself who may open it: in it a class is out of reach for everything else.
  api.get(`${ROSTER}/classes-recycle-bin`, account, ({ db, ctx }) => listRecycledClasses(db, ctx));
  api.post(`${oneClass}/restore`, { ...ofClass, body: versionOnly }, ({ db, ctx, params, body }) =>
    restoreClass(db, ctx, params.classId, body.expectedVersion),
  );
  api.post(`${oneClass}/purge`, { ...ofClass, body: versionOnly }, ({ db, ctx, params, body }) =>
    purgeClass(db, ctx, params.classId, body.expectedVersion, forgettings),
  );
}

function studentEndpoints(api: Api, { sections, forgettings }: OtherAreas) {
  const listed = z.object({ status: z._default(z.enum(['ACTIVE', 'ARCHIVED']), 'ACTIVE') });
  api.get(`${ROSTER}/classes/:classId/students`, { ...ofClass, query: listed }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'MEMBER_VIEW', params);
    return listStudents(db, params.classId, query.status);
  });
  api.patch(
    `${ROSTER}/classes/:classId/students/:studentId/class-positions`,
    { ...account, params: z.object({ classId: z.uuid(), studentId: z.uuid() }), body: classPositionsChange },
    async ({ db, ctx, params: { classId, studentId }, body }) => {
      await demand(db, ctx, 'MEMBER_MANAGE', { classId });
      return keepChartInStep(db, ctx, classId, () => changeClassPositions(db, classId, studentId, body));
    },
  );

  api.get(
    '/api/kelvo/v1/student-profile/classes/:classId/roster-overview',
    { ...ofClass, query: cockpitQuery },
    async ({ db, ctx, params, query }) => {
      await demand(db, ctx, 'MEMBER_VIEW', params);
      return rosterOverview(db, ctx, sections, params.classId, query);
    },
  );

  const oneStudent = `${ROSTER}/students/:studentId`;
  api.get(oneStudent, ofStudent, async ({ db, ctx, params: { studentId } }) => {
    await demandForStudent(db, ctx, 'MEMBER_VIEW', studentId);
    const student = await getStudent(db, studentId);
    return (await mayInStudentFile(db, ctx, 'MEMBER_VIEW', studentId)) ? student : withoutFamily(student);
  });
  api.patch(`${oneStudent}/basic-info`, { ...ofStudent, body: basicInfoChange }, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', params.studentId);
    return changeBasicInfo(db, ctx, params.studentId, body);
  });

  api.post(`${oneStudent}/transfer`, { ...ofStudent, body: studentTransfer }, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', params.studentId);
    if (!(await can(db, ctx, 'MEMBER_MANAGE', { classId: body.targetClassId }))) {
      fail(403, 'FORBIDDEN', '你不能管理目标班级，请联系学校管理员转班');
    }
    await keepChartInStep(db, ctx, body.targetClassId, () => transferStudent(db, params.studentId, body));
    await audit(db, ctx, { action: 'STUDENT_TRANSFERRED', target: params.studentId, reason: body.reason });
  });
  api.post(`${oneStudent}/archive`, { ...ofStudent, body: studentArchiving }, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', params.studentId);
    await archiveStudent(db, params.studentId, body.expectedStudentVersion);
    await audit(db, ctx, { action: 'STUDENT_ARCHIVED', target: params.studentId, reason: body.reason });
  });
  api.post(`${oneStudent}/restore`, { ...ofStudent, body: studentRestoring }, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', params.studentId);
    await demand(db, ctx, 'MEMBER_MANAGE', { classId: body.targetClassId });
    await restoreStudent(db, ctx, params.studentId, body);
    await audit(db, ctx, { action: 'STUDENT_RESTORED', target: params.studentId, reason: body.reason });
  });
  api.post(
    `${oneStudent}/permanent-delete`,
    { ...ofStudent, body: studentDeletion },
    async ({ db, ctx, params, body }) => {
      await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', params.studentId);
      await deleteStudent(db, params.studentId, body, forgettings);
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
    const [avatar] = await listAvatars(db, ctx, [studentId]);
    return avatar;
  });
  api.patch(avatar, { ...ofStudent, body: studentAvatarChange }, async ({ db, ctx, params: { studentId }, body }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_MANAGE', studentId);
    return changeAvatar(db, studentId, body);
  });

  const photo = new FileBody(STUDENT_AVATAR_MAX_BYTES, STUDENT_AVATAR_TYPES);
  api.put(
    `${avatar}/content`,
    {
      ...ofStudent,
      right: ({ db, ctx, params }) => demandForStudentFile(db, ctx, 'MEMBER_MANAGE', params.studentId),
      body: photo,
    },
    ({ db, ctx, params, body }) => changePhoto(db, ctx, params.studentId, body),
  );
  api.get(`${avatar}/content`, { ...ofStudent, raw: true }, async ({ db, ctx, params: { studentId }, reply }) => {
    await demandForStudentFile(db, ctx, 'MEMBER_VIEW', studentId);
    return sendFile(db, reply, await photoOf(db, studentId));
  });
}
