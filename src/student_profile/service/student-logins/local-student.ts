/*
 * Serves a small HTML page on which a student's alias and password can be tried out, with the two
 * POST routes its script calls. Signing in goes through studentOfPassword. If the password was a
 * temporary one, the answer carries a grant token, and the second route trades that token for the
 * right to set a new password. No session is opened here; the page shows just the name and the
 * outcome.
 */
import { z } from 'zod';
import { askerOf } from '#core/service/asker.ts';
import { NewPassword, setPassword } from '#core/service/password.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { issueGrant, takeGrant } from '#service/grants.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import { studentOfPassword } from './student-logins.ts';

const PAGE = '/dev/student';
const GRANT = 'STUDENT_PASSWORD';
const GRANT_SECONDS = 600;

const signIn = z.object({ account: z.string().max(40), password: z.string().max(128) });
const change = z.object({ token: z.string().max(200), newPassword: NewPassword });

/** Stands in for the students' program on this machine: it shows whether alias and password let a student in. */
export function localStudentPage(api: Api) {
  // A missing or overlong account falls back to an empty field instead of refusing the page.
  const address = z.object({ account: z.string().max(40).catch('') });
  api.get(PAGE, { access: 'public', raw: true, query: address }, ({ query, reply }) => {
    reply.type('text/html');
    return htmlPage('模拟学生登录', formsOf(query.account));
  });
  api.post(PAGE, { access: 'public', body: signIn, transaction: false }, async ({ db, body, request }) => {
    const student = await studentOfPassword(db, body.account, body.password, askerOf(request));
    const { userId, fullName, mustChangePassword } = student;
    // A null token tells the page that the student is in and has no password to choose.
    if (!mustChangePassword) return { fullName, token: null };
    // By now studentOfPassword has used up the temporary password, so this token is the way left
    // to a password of one's own. It lasts 600 seconds, ten minutes.
    const grant = { kind: GRANT, target: String(userId), userId, lifeSeconds: GRANT_SECONDS };
    return { fullName, token: (await issueGrant(db, grant)).token };
  });
  api.post(`${PAGE}/password`, { access: 'public', body: change, transaction: false }, async ({ db, body }) => {
    const grant = await takeGrant(db, GRANT, body.token);
    // The student can't simply sign in again for another token, as the temporary password is
    // spent. Hence the message sends them to the teacher for a new one.
    if (!grant?.userId) return fail(410, 'GRANT_EXPIRED', '时间已过，请让老师重新签发登录凭证');
    await setPassword(db, grant.userId, body.newPassword);
  });
}

/**
 * The account comes from the page's query and lands inside an attribute, so it has to be escaped.
 * The script keeps the token in a variable only: reloading the page between the two steps loses
 * it. Once the new password is saved, the sign-in form returns with the account still filled in.
 */
const formsOf = (account: string) => `
  <form id="sign-in">
    <label>学生账号<input name="account" required autocomplete="off" value="${escapeHtml(account)}"></label>
    <label>密码<input name="password" type="password" required autocomplete="off"></label>
    <button>登录</button>
  </form>
  <form id="change" hidden>
    <label>新密码（至少 8 位）<input name="newPassword" type="password" required minlength="8" autocomplete="off"></label>
    <button>保存新密码</button>
  </form>
  <p role="status"></p>
  <script type="module">
    import { post } from '/post.js';
    const [signIn, change, status] = document.querySelectorAll('#sign-in, #change, [role=status]');
    let token;
    const send = (form, step) => form.addEventListener('submit', async (event) => {
      event.preventDefault();
      status.textContent = await step(Object.fromEntries(new FormData(form))).catch((error) => error.message);
    });
    send(signIn, async (body) => {
      const student = await post('${PAGE}', body);
      token = student.token;
      signIn.hidden = true;
      change.hidden = !token;
      return student.fullName + (token ? '，请先设置自己的新密码。' : '，已登录。');
    });
    send(change, async (body) => {
      await post('${PAGE}/password', { ...body, token });
      change.hidden = true;
      signIn.hidden = false;
      signIn.elements.password.value = '';
      return '新密码已保存，请用它登录。';
    });
  </script>`;
