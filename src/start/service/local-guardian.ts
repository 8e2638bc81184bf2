/*
 * Serves an HTML page whose forms let a visitor ask to join a class or accept a student's
 * invitation, as an existing guardian or a new one. The page is built by `formsOf` from the listed
 * guardians, the token in the address and the leave forms; its script posts the fields back as
 * JSON. Both posts go through `guardianOf` first, because the steps after it need the id of a
 * guardian's row. `/parent/join` leads here with its token, which then fills the first form.
 */
import { and, asc, eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { fileClaim } from '#attendance/service/guardian-campaigns/claims.ts';
import { leaveForms } from '#class_org/service/leave/local-leave.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { drawCode } from '#core/service/registration.ts';
import { users } from '#core/service/tables.ts';
import { LONGEST_RELATION } from '#roster/contract/guardians.ts';
import { acceptInvite } from '#roster/service/guardians.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { Api } from '#service/endpoint.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import { seemsOnThisMachine } from '#service/this-machine.ts';

const PAGE = '/dev/guardian';
/**
 * Bounds the name in the schema and in the form's input, so that browser and service agree.
 */
const LONGEST_NAME = 50;

const token = z.optional(z.string().check(z.maxLength(200)));
const code = trimmedText(200);
/** Without one whoever asks becomes a new guardian. */
const guardianId = z.optional(z.int());
const invitation = z.object({ code, guardianId });
/**
 * The script sends fields under the names of their inputs, so these keys and the `name` attributes
 * in `formsOf` must change together.
 */
const claim = z.object({
  code,
  guardianId,
  relation: trimmedText(LONGEST_RELATION),
  studentNameHint: trimmedText(LONGEST_NAME),
});

/** Short codes can be guessed by whoever may try often. */
const fewTries = { max: 10, timeWindow: '1 minute' };

/** Stands in for the parents' program on this machine: one is any guardian there, or a new one. */
export function localGuardianPage(api: Api) {
  api.get(PAGE, { access: 'public', raw: true, query: z.object({ token }) }, async ({ db, query, reply }) => {
    reply.type('text/html');
    return htmlPage('模拟家长端', formsOf(await listGuardians(db), query.token, await leaveForms(db)));
  });
  api.post(PAGE, { access: 'public', body: invitation }, async ({ db, body }) =>
    acceptInvite(db, await guardianOf(db, body.guardianId), body.code),
  );
  api.post(`${PAGE}/claims`, { access: 'public', body: claim, rateLimit: fewTries }, async ({ db, body }) => {
    // `fileClaim` takes the code as `wayIn` and the guardian separately; `said` keeps just the
    // relation and the child's name.
    const { code: wayIn, guardianId: id, ...said } = body;
    return fileClaim(db, await guardianOf(db, id), { wayIn, ...said });
  });

  // The address in the QR code of a class. Elsewhere a page says that the parents' program is not open.
  api.get('/parent/join', { access: 'public', raw: true, query: z.object({ token }) }, ({ request, query, reply }) => {
    // Encoding keeps a token that contains `&` or `=` in one parameter.
    const here = `${PAGE}?token=${encodeURIComponent(query.token ?? '')}`;
    return reply.redirect(seemsOnThisMachine(request) ? here : '/parent/');
  });
}

/**
 * Lowest ids first, and at most 100. A guardian beyond these is missing from the choice, yet
 * `guardianOf` accepts the id.
 */
const listGuardians = (db: Db) =>
  db.select({ id: users.id }).from(users).where(eq(users.kind, 'GUARDIAN')).orderBy(asc(users.id)).limit(100);

async function guardianOf(db: Db, id?: number): Promise<number> {
  // The 0 merely gives the condition a number; without an id the check below stops before it
  // queries.
  const isKnown = and(eq(users.id, id ?? 0), eq(users.kind, 'GUARDIAN'));
  // An id that is unknown, or belongs to a user of another kind, raises no error: a new guardian
  // is made, so the returned id can differ from the one asked for.
  if (id && (await db.$count(users, isKnown)) > 0) return id;
  // Runs at every post without a known id, so sending twice as a new guardian makes two.
  return insertRow(db, users, {
    kind: 'GUARDIAN',
    displayName: '家长',
    publicCode: drawCode(),
    registrationMethod: 'OTHER',
  });
}

/**
 * `wayIn` comes from the address and is escaped below; `leave` is inserted as it stands, so it
 * must be finished markup.
 */
function formsOf(guardians: { id: number }[], wayIn = '', leave = '') {
  // The first option has an empty value, which the script leaves out of the body. Other values
  // arrive as text and pass through `Number`, since the schema wants an integer.
  const who = `<label>身份<select name="guardianId">
    <option value="">新家长</option>
    ${guardians.map(({ id }) => `<option value="${id}">家长 #${id}</option>`).join('')}
  </select></label>`;
  // The script listens on the window and so handles the submits of all forms here by their
  // `data-to` and `data-done`. A pasted link is cut down to its token: `/parent/join?token=abc` is
  // sent as `abc`, while a plain code goes unchanged.
  return `
    <h2>加入班级</h2>
    <form data-to="${PAGE}/claims" data-done="申请已提交，请等待老师审核。">
      <label>邀请链接、口令或班级码<input name="code" required autocomplete="off" value="${escapeHtml(wayIn)}"></label>
      <label>孩子姓名<input name="studentNameHint" required maxlength="${LONGEST_NAME}" autocomplete="off"></label>
      <label>关系<input name="relation" required maxlength="${LONGEST_RELATION}" value="母亲"></label>
      ${who}
      <button>提交申请</button>
      <p role="status"></p>
    </form>
    <h2>绑定学生</h2>
    <form data-to="${PAGE}" data-done="已绑定。">
      <label>学生邀请码<input name="code" required autocomplete="off"></label>
      ${who}
      <button>绑定学生</button>
      <p role="status"></p>
    </form>
    ${leave}
    <script type="module">
      import { post } from '/post.js';
      addEventListener('submit', async (event) => {
        event.preventDefault();
        const form = event.target;
        const { guardianId, code, ...said } = Object.fromEntries(new FormData(form));
        const token = /[?&]token=([^&]+)/.exec(code)?.[1];
        const body = { ...said, code: token ?? code, ...(guardianId && { guardianId: Number(guardianId) }) };
        form.querySelector('[role=status]').textContent = await post(form.dataset.to, body).then(
          () => form.dataset.done,
          (error) => error.message,
        );
      });
    </script>`;
}
