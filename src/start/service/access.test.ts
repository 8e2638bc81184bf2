/*
 * Sends the request of every listed case to a running test service and checks that whoever lacks
 * the right sees and changes nothing. `CASES` joins the cases of all areas with the makers of the
 * ids they name, and `visits` is the flat list that the tests walk through. `beforeAll` builds one
 * class and people who stand in different relations to it; `send` puts the ids into a request. The
 * tests share one database and what earlier requests wrote stays, so those that need untouched
 * data build a school of their own.
 */
import { eq, sql } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { attendanceAccess, makeAttendanceIds } from '#attendance/service/access-cases.ts';
import { makeFollowup } from '#attendance/service/followups/access-cases.ts';
import { followups } from '#attendance/service/followups/tables.ts';
import { classOrgAccess, classOrgIds } from '#class_org/service/access-cases.ts';
import { communityAccess, communityIds } from '#community/service/access-cases.ts';
import { consoleAccess, consoleIds } from '#console/service/access-cases.ts';
import { type BuiltOperator, buildOperator } from '#console/service/testing.ts';
import { coreAccess } from '#core/service/access-cases.ts';
import { heldAccounts } from '#core/service/accounts.ts';
import { createSession, SESSION_COOKIE } from '#core/service/sessions.ts';
import { type BuiltTeacher, buildSchool, buildTeacher } from '#core/service/testing.ts';
import { displayAccess, displayIds } from '#display/service/access-cases.ts';
import { gradesAccess, gradesIds } from '#grades/service/access-cases.ts';
import { checkinGrants } from '#grades/service/checkin/tables.ts';
import { growthAccess, growthIds } from '#growth/service/access-cases.ts';
import { rosterAccess } from '#roster/service/access-cases.ts';
import { buildImportTask } from '#roster/service/student-import/testing.ts';
import { classStaff } from '#roster/service/tables.ts';
import { buildClass, buildGuardians, buildStaff, buildStudent } from '#roster/service/testing.ts';
import { schoolAccess, schoolIds } from '#school/service/access-cases.ts';
import { buildUnit } from '#school/service/testing.ts';
import { type AccessCases, CONSOLE_GROUPS, FOR_TEACHERS, type MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import type { Api, EndpointOptions } from '#service/endpoint.ts';
import { runTestService } from '#service/testing.ts';
import { shellAccess } from '#shell/service/access-cases.ts';
import { answerReminder, createReminder } from '#shell/service/reminders.ts';
import { makeStudentProfileIds, studentProfileAccess } from '#student_profile/service/access-cases.ts';
import { timetableAccess, timetableIds } from '#timetable/service/access-cases.ts';
import { areas } from './areas.ts';

/** What the cases of an area name besides `:classId` and `:studentId`, made in that class: `followupId` … */
type MakeIds = (db: Db, made: MadeClass) => Promise<Record<string, string>>;

/** Who may use the endpoints of each area, and what these need. */
const CASES: [AccessCases, MakeIds?][] = [
  [coreAccess],
  [rosterAccess],
  [shellAccess],
  [attendanceAccess, makeAttendanceIds],
  [timetableAccess, timetableIds],
  [gradesAccess, gradesIds],
  [growthAccess, growthIds],
  [classOrgAccess, classOrgIds],
  [studentProfileAccess, makeStudentProfileIds],
  [displayAccess, displayIds],
  [schoolAccess, schoolIds],
  [communityAccess, communityIds],
  [consoleAccess, consoleIds],
];
/**
 * Pairs of endpoint and case. An endpoint listed by two areas stands here twice and fails the
 * comparison with what is declared.
 */
const visits = CASES.flatMap(([cases]) => Object.entries(cases));

/**
 * Unusual on purpose: wherever this text turns up in an answer, it came from the class built
 * below.
 */
const CLASS_NAME = '初二保密班';
const STUDENT_NAME = '保密同学';

const service = runTestService();
/**
 * All but `stranger` and `outsider` belong to the school. The stranger administers another one,
 * and the outsider teaches in the class from her own account.
 */
let people: Record<'stranger' | 'colleague' | 'homeroom' | 'admin' | 'viewer' | 'former' | 'outsider', BuiltTeacher>;
let operators: Record<'viewer' | 'operator' | 'admin', BuiltOperator>;
let schoolAccountId: string;
/** The homeroom teacher, signed in through the sign-on of another school at which she works, too. */
let throughOtherSchool: BuiltTeacher;
/** The homeroom teacher's role in another class. */
let otherRoleId: string;
/**
 * Values for the placeholders in the cases, such as `:classId`, all from the one class that nobody
 * else may see.
 */
let ids: Record<string, string>;

beforeAll(async () => {
  const { db } = service;
  const homeroom = await buildTeacher(db);
  const admin = await buildTeacher(db);
  const colleague = await buildTeacher(db);
  const viewer = await buildTeacher(db);
  const former = await buildTeacher(db);
  const [stranger, outsider] = [await buildTeacher(db), await buildTeacher(db)];
  people = { stranger, colleague, homeroom, admin, viewer, former, outsider };
  operators = {
    viewer: await buildOperator(db, 'viewer'),
    operator: await buildOperator(db, 'operator'),
    admin: await buildOperator(db, 'admin'),
  };
  const school = await buildSchool(db, { admin, teachers: [homeroom, colleague, viewer, former] });
  schoolAccountId = school.accountId;
  const otherSchool = await buildSchool(db, { admin: people.stranger, teachers: [homeroom], name: '另一所学校' });
  // The same person as `homeroom`, but her session is confined to the other school. This shows
  // whether a right hangs on the session and not just on the user.
  const { token } = await createSession(db, homeroom.userId, { confinedTo: otherSchool.accountId });
  throughOtherSchool = { ...homeroom, cookie: `${SESSION_COOKIE}=${token}` };
  const classId = await buildClass(db, schoolAccountId, homeroom, { name: CLASS_NAME });
  await buildStaff(db, classId, colleague, 'SUBJECT');
  await buildStaff(db, classId, people.outsider, 'SUBJECT', people.outsider.accountId);
  await buildUnit(db, { accountId: schoolAccountId, classId }, viewer, { code: 'VIEWED' });
  // `former` gets a unit over the class just as `viewer` does. Apart from that she has the
  // leftovers of `leaveTraces`, so equal answers to both prove that these give her nothing more.
  await buildUnit(db, { accountId: schoolAccountId, classId }, former, { code: 'LEFT' });
  const otherId = await buildClass(db, schoolAccountId, homeroom, { name: '初二另一班' });
  const roles = (await heldAccounts(db, { user: { id: homeroom.userId }, confinedTo: null })).flatMap(
    (account) => account.roles,
  );
  // Should no role be found, the empty string makes `ask` leave out the role header, and the
  // request would no longer test the other role.
  otherRoleId = roles.find(({ scopeId }) => scopeId === otherId)?.id ?? '';
  ids = await makeAllIds(db, { accountId: schoolAccountId, classId, homeroom });
  // Comes after `makeAllIds`, whose student the follow-up is about. `former` is passed as
  // `homeroom` so that the follow-up is made in her name.
  await leaveTraces(db, { accountId: schoolAccountId, classId, studentId: ids.studentId ?? '', homeroom: former });
}, 60_000);

/** What a teacher has in a class from which she was removed: her place there, a grant for its tasks, a private note. */
async function leaveTraces(db: Db, made: MadeClass) {
  const { classId, homeroom: former } = made;
  await db
    .insert(classStaff)
    .values({ classId, userId: former.userId, duty: 'SUBJECT', role: 'MEMBER', status: 'REMOVED' });
  await db.insert(checkinGrants).values({ classId, userId: former.userId, access: 'MANAGE' });
  const { followupId } = await makeFollowup(db, made);
  await db.update(followups).set({ isShared: false }).where(eq(followups.id, followupId));
}

/** The ids of everything that the cases name, made in this class. */
async function makeAllIds(db: Db, { accountId, classId, homeroom }: Omit<MadeClass, 'studentId'>) {
  const studentId = await buildStudent(db, accountId, classId, { fullName: STUDENT_NAME });
  // The content carries two marks: the student's name, which those without a right must not get,
  // and `FOR_TEACHERS`, which is looked for in what the viewer gets.
  const draft = { studentIds: [studentId], content: STUDENT_NAME + FOR_TEACHERS, expiresHours: 12, scheduledAt: null };
  const reminder = await createReminder(db, homeroom.userId, classId, draft);
  const taskId = await buildImportTask(db, classId, homeroom);
  const guardians = await buildGuardians(db, accountId, studentId, homeroom);
  const made: Record<string, string> = { classId, studentId, taskId, reminderId: reminder?.id ?? '', ...guardians };
  // The makers run in the order of `CASES` and get just the four basic values, not what others
  // made. Where two return the same name, the later one wins. An area without a maker yields
  // `undefined`, which `Object.assign` passes over.
  for (const [, makeIds] of CASES) {
    Object.assign(made, await makeIds?.(db, { accountId, classId, studentId, homeroom }));
  }
  return made;
}

/** Everything that an area declares, as "PATCH /api/…/:classId". */
function declaredBy(area: (api: Api) => void): string[] {
  const found: string[] = [];
  // Stands in for the function that registers an endpoint: it notes method and path and drops the
  // rest, so no handler runs.
  const note = (method: string) => (path: string, options: EndpointOptions<never, unknown, unknown, unknown>) => {
    // Public endpoints are left out, so a case written for one would count as one too many.
    if (options.access !== ('public' as never)) found.push(`${method} ${path}`);
  };
  // An area that registers by a method not listed here fails when it is called. The cast keeps the
  // compiler from saying so.
  area({
    get: note('GET'),
    post: note('POST'),
    put: note('PUT'),
    patch: note('PATCH'),
    delete: note('DELETE'),
  } as never);
  return found;
}

test('every endpoint says who may use it', () => {
  // Compares sorted lists and not sets, so that a missing, a superfluous and a doubled case all
  // show.
  expect(visits.map(([endpoint]) => endpoint).sort()).toEqual(areas.flatMap(declaredBy).sort());
});

/** Sends the request of a case with these ids in it. A path writes a colon of its own as two. */
async function send([endpoint, visit]: (typeof visits)[number], named: typeof ids, headers: Record<string, string>) {
  const [method, path = ''] = endpoint.split(' ');
  // Ids go in first, then the first double colon becomes one: with `jobId` 7, `/jobs/:jobId::stop`
  // turns into `/jobs/7::stop` and then `/jobs/7:stop`. A name without a value stays as a plain
  // word. The JSON body passes through here as well.
  const fill = (text: string) =>
    text.replace(/:([a-zA-Z]+Id)\b/g, (_, name: string) => named[name] ?? name).replace('::', ':');
  // The headers of the visitor override those of the case. A file is sent as it is and goes before
  // a body.
  const answer = await fetch(new URL(fill(path + (visit.query ?? '')), service.origin), {
    method,
    headers: {
      ...visit.headers,
      ...headers,
      ...(visit.body !== undefined && { 'content-type': 'application/json' }),
      ...(visit.file instanceof Uint8Array && { 'content-type': 'application/octet-stream' }),
    },
    body: visit.file ?? (visit.body === undefined ? undefined : fill(JSON.stringify(visit.body))),
  });
  return { status: answer.status, text: await answer.text() };
}

test('one id of another school among her own shows a teacher nothing of it, and changes nothing there', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin: teacher, name: '另一所学校' });
  const own = await makeAllIds(db, { accountId, classId: await buildClass(db, accountId, teacher), homeroom: teacher });
  const headers = { cookie: teacher.cookie, 'x-kelvo-account-context': accountId };
  const before = await rowsOfClass(db);
  for (const visit of visits) {
    // Searches the whole case as JSON, so that names in the query and the body are found along
    // with those in the path.
    const names = JSON.stringify(visit).match(/:[a-zA-Z]+Id\b/g) ?? [];
    for (const name of new Set(names.map((found) => found.slice(1)))) {
      // One foreign id at a time: a case with `:classId` and `:studentId` is sent once with the
      // foreign class and her own student, and once the other way round. With both foreign, one
      // check could hide that the other is lacking.
      const { text } = await send(visit, { ...own, [name]: ids[name] ?? '' }, headers);
      // The id that was sent may come back in the answer, so it is no secret here. The student's
      // name is left out because her own student bears it, too.
      const secrets = [CLASS_NAME, ids.classId, ids.studentId].filter((secret) => secret !== ids[name]);
      const told = secrets.filter((secret) => text.includes(secret as string));
      expect({ endpoint: visit[0], name, told }).toMatchObject({ told: [] });
    }
  }
  // New rows may have been added, but every earlier row must still be there with the same text.
  expect(await rowsOfClass(db)).toEqual(expect.arrayContaining(before));
});

/** The record of who did what stays, without names; stored answers to writes are deleted after a month. */
const MAY_NAME_DELETED_STUDENTS = ['audit_events', 'idempotency_keys'];

/** Documents that name no student, or only the one who goes with the row. All others stand in `forgettings`. */
const WITHOUT_OTHER_STUDENTS = {
  audit_events: ['details'],
  checkin_submissions: ['payload'],
  checkin_tasks: ['states_config'],
  content_topics: ['draft_resource_ids', 'published_resource_ids'],
  directory_sync_runs: ['pulled', 'summary'],
  display_commands: ['payload'],
  displays: ['power_policy'],
  duty_rosters: ['layout'],
  duty_snapshots: ['layout'],
  exam_honours: ['exam_ids', 'exams'],
  grants: ['data'],
  holiday_feeds: ['events'],
  import_rows: ['content'],
  jobs: ['payload'],
  notifications: ['payload'],
  personal_tasks: ['attachments'],
  public_resource_revisions: ['tool_template'],
  reward_schemes: ['items'],
  score_import_rows: ['content'],
  score_imports: ['mapping'],
  score_revisions: ['state_after', 'state_before'],
  students: ['extended_info'],
};

/** Puts the student into every document that could hold one. Each area makes one of its own for these tests. */
async function nameInDocuments(db: Db, studentId: string) {
  // `_uuid` is the name PostgreSQL gives to the type `uuid[]`.
  const { rows } = await db.execute<{ table: string; column: string; type: string }>(sql`
    select table_name as table, column_name as column, udt_name as type from information_schema.columns
    where table_schema = 'public' and udt_name in ('json', 'jsonb', '_uuid')`);
  const isWithout = new Set(
    Object.entries(WITHOUT_OTHER_STUDENTS).flatMap(([of, names]) => names.map((name) => `${of}.${name}`)),
  );
  for (const { table, column, type } of rows) {
    if (isWithout.has(`${table}.${column}`)) continue;
    const [of, body] = [sql.identifier(table), sql.identifier(column)];
    // Joined to an array, the id becomes one more element; joined to an object, PostgreSQL first
    // wraps that in an array: `{"a":1}` becomes `[{"a":1},"…"]`. A null counts as an empty array.
    const inDocument = sql`coalesce(${body}::jsonb, '[]') || ${JSON.stringify([studentId])}::jsonb`;
    const named = type === '_uuid' ? sql`array[${studentId}::uuid]` : inDocument;
    const { rows: changed } = await db.execute(sql`update ${of} set ${body} = ${named} returning ${body}`);
    // An update that meets no row proves nothing about the column, so an empty table fails here
    // and asks for a row from its area.
    expect({ table, column, isTried: changed.length > 0 }).toMatchObject({ isTried: true });
  }
}

test('a student deleted for good leaves no trace', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin: teacher, name: '第三所学校' });
  const own = await makeAllIds(db, { accountId, classId: await buildClass(db, accountId, teacher), homeroom: teacher });
  const { studentId = '', reminderId = '' } = own;
  await answerReminder(db, reminderId, studentId, { received: true });
  const headers = { cookie: teacher.cookie, 'x-kelvo-account-context': accountId };
  // These requests could remove or move the student before the test does so itself. `DELETE` in
  // capitals catches the method, the other words the path.
  const endsSomething = /delete|purge|archive|transfer|DELETE/;
  for (const visit of visits) if (!endsSomething.test(visit[0])) await send(visit, own, headers);
  const tablesNaming = async () => new Set((await rowsWith(db, studentId)).map((row) => row.split(' ')[0]));
  // Makes sure that there are traces to begin with. Otherwise the empty list at the end would
  // prove nothing.
  expect([...(await tablesNaming())]).toEqual(expect.arrayContaining(['documents', 'notifications', 'growth_ledger']));
  await nameInDocuments(db, studentId);

  // The order counts: she is archived first, then deleted for good, and the second step must be
  // confirmed with her name.
  for (const [what, details] of Object.entries({
    archive: {},
    'permanent-delete': { confirmationName: STUDENT_NAME },
  })) {
    // Read anew for each step, as the step before may have changed the version that the next one
    // has to state.
    const { rows } = await db.execute(sql`select version from students where id = ${studentId}`);
    const body = { expectedStudentVersion: rows[0]?.version, reason: '测试', ...details };
    const endpoint = `POST /api/kelvo/v1/roster/students/:studentId/${what}`;
    expect(await send([endpoint, { for: 'LEADERS', body }], own, headers)).toMatchObject({ status: 200 });
  }
  const named = [...(await tablesNaming())].filter((table) => !MAY_NAME_DELETED_STUDENTS.includes(String(table)));
  expect(named).toEqual([]);
});

/** All that the database keeps of the class and its student. */
const rowsOfClass = (db: Db) => rowsWith(db, `${ids.classId}|${ids.studentId}`);

async function rowsWith(db: Db, pattern: string): Promise<string[]> {
  // `quote_ident` quotes a name where needed, which lets it stand unescaped in the query below.
  // Views are left out, since they would show rows of the tables once more.
  const { rows: tables } = await db.execute<{ name: string }>(sql`
    select quote_ident(table_name) as name from information_schema.tables
    where table_schema = 'public' and table_type = 'BASE TABLE'`);
  // Casts each row as a whole to text and matches it with a regular expression, so the pattern
  // `a|b` finds rows with either id in any column. The table's name is put in front, which
  // `tablesNaming` splits off again.
  const kept = tables.map(
    ({ name }) => sql`select ${name} || ' ' || kept::text as text from ${sql.raw(name)} kept
      where kept::text ~ ${pattern}`,
  );
  const { rows } = await db.execute<{ text: string }>(sql.join(kept, sql` union all `));
  return rows.map(({ text }) => text);
}

test.each(visits)('%s shows and changes nothing for those without a right', async (endpoint, visit) => {
  const [method] = endpoint.split(' ');
  // Without an account or a role, the header is left out and the service decides by the session
  // alone. `visitorId` lets a case name whoever is asking.
  const ask = (visitor: BuiltTeacher | null, accountId?: string, roleId?: string) =>
    send(
      [endpoint, visit],
      { ...ids, visitorId: String(visitor?.userId) },
      {
        ...(visitor && { cookie: visitor.cookie }),
        ...(accountId && { 'x-kelvo-account-context': accountId }),
        ...(roleId && { 'x-kelvo-role-context': roleId }),
      },
    );

  expect((await ask(null)).status).toBe(401);
  // What concerns oneself may be answered to anybody signed in, so the status need only be no
  // server error. What counts is that nothing of the class is in it.
  if (visit.for === 'ONESELF') {
    for (const visitor of [people.stranger, throughOtherSchool]) {
      const { status, text } = await ask(visitor);
      expect(status).toBeLessThan(500);
      for (const secret of [CLASS_NAME, STUDENT_NAME, ids.studentId]) expect(text).not.toContain(secret);
    }
    return;
  }
  if (visit.for in CONSOLE_GROUPS) {
    const { teachingCookie } = operators.admin;
    // The same operator with her teaching session: the console must stay shut to her, except for a
    // case that is there to open it.
    const withoutConsole = await ask({ ...operators.admin, cookie: teachingCookie });
    if (visit.opensConsole) expect([200, 410]).toContain(withoutConsole.status);
    else expect(withoutConsole.status).toBe(403);
    expect((await ask(people.admin, schoolAccountId)).status).toBe(403);
    const allowed: readonly string[] = CONSOLE_GROUPS[visit.for as keyof typeof CONSOLE_GROUPS];
    for (const [role, operator] of Object.entries(operators)) {
      const { status, text } = await ask(operator);
      // An operator with the right may still fail on the content or because another did the same
      // before her, so any of these answers shows that she was let in.
      if (allowed.includes(role)) expect([200, 400, 404, 409, 410]).toContain(status);
      else expect(status).toBe(403);
      for (const secret of [CLASS_NAME, STUDENT_NAME, ids.studentId]) expect(text).not.toContain(secret);
    }
    return;
  }
  if (visit.for === 'HOLDER') {
    expect((await ask(people.stranger)).text).toMatch(/EXPIRED/);
    return;
  }
  // Naming the school's account in the header doesn't make her a member: she is refused for the
  // account itself, even where the endpoint is open to anyone.
  expect(await ask(people.stranger, schoolAccountId)).toMatchObject({
    status: 403,
    text: expect.stringContaining('ACCOUNT_UNAVAILABLE'),
  });

  const isOpenToStrangers = visit.for === 'ANYONE' || visit.for === 'ADMINS';
  // Endpoints open to strangers may answer with any status here, but the names and the student's
  // id are forbidden in both cases.
  const expectNothing = ({ status, text }: Awaited<ReturnType<typeof ask>>) => {
    if (!isOpenToStrangers) expect([403, 404]).toContain(status);
    for (const secret of [CLASS_NAME, STUDENT_NAME, ids.studentId]) expect(text).not.toContain(secret);
  };
  const toStranger = await ask(people.stranger);
  expectNothing(toStranger);
  if (isOpenToStrangers) expect(toStranger.status).toBe(200);
  // She has the right as homeroom teacher of this class, but asks in her role for the other one.
  // The role she acts in must limit her.
  if (!visit.inEveryRole) expectNothing(await ask(people.homeroom, schoolAccountId, otherRoleId));
  expect((await ask(throughOtherSchool, schoolAccountId)).status).toBe(403);
  const toOtherSchool = await ask(throughOtherSchool);
  // Success is allowed where strangers or members of any school are served, as she is a member of
  // the other one. Elsewhere she must be turned away.
  if (toOtherSchool.status !== 200) expect([403, 404, 409]).toContain(toOtherSchool.status);
  else expect(isOpenToStrangers || visit.for === 'MEMBERS').toBe(true);
  for (const secret of [CLASS_NAME, STUDENT_NAME, ids.studentId]) expect(toOtherSchool.text).not.toContain(secret);

  const toColleague = await ask(people.colleague, schoolAccountId);
  if (['TEACHERS', 'MEMBERS', 'ANYONE'].includes(visit.for)) {
    expect([200, 404]).toContain(toColleague.status); // 404: there is no such thing yet
  } else expect(toColleague.status).toBe(visit.for === 'AUTHOR' ? 404 : 403);

  // Whoever was invited from elsewhere is answered as a colleague is, from an account of her own.
  if (visit.for === 'TEACHERS' || visit.for === 'LEADERS') {
    const toOutsider = await ask(people.outsider);
    // Reading must give both the same but for times and ids. A write can't be compared so
    // strictly, because the colleague's request has already changed the data.
    if (method === 'GET') expect(inEssence(toOutsider.text)).toBe(inEssence(toColleague.text));
    else if (toColleague.status !== 200) expect(toOutsider.status).toBe(toColleague.status);
    else expect([200, 400, 404, 409]).toContain(toOutsider.status); // 404, 409: the colleague before has already done it

    // Who looks after the class for a department sees it, and changes nothing. So does who taught there before.
    const { status, text } = await ask(people.viewer, schoolAccountId);
    expect(text).not.toContain(FOR_TEACHERS);
    if (method === 'GET' && visit.for === 'TEACHERS') expect([200, 403, 404]).toContain(status);
    else expect([403, 404]).toContain(status);
    // Status and text must equal the viewer's, so neither her removed place in the class nor the
    // grant nor her private note may show.
    const toFormer = await ask(people.former, schoolAccountId);
    expect({ ...toFormer, text: inEssence(toFormer.text) }).toEqual({ status, text: inEssence(text) });
  }
  // Says only that the school's administrator isn't refused. The status may differ, as the
  // requests before may have used up what the case acts on.
  if (visit.for === 'SCHOOL') expect((await ask(people.admin, schoolAccountId)).status).not.toBe(403);
});

/** Without times and ids: each teacher has follow-ups of her own that are otherwise equal. */
const inEssence = (text: string) =>
  text.replace(/"(generatedAt|occurredAt|asOf)":"[^"]*"|[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g, '');
