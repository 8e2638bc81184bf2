/*
 * Serves a small page with a form for the code, and takes what the form posts. Both routes are
 * public and share one path. Each post creates a guardian user and hands its id to `acceptInvite`,
 * which does the binding.
 */
import * as z from 'zod/mini';
import { drawCode } from '#core/service/registration.ts';
import { users } from '#core/service/tables.ts';
import type { Api } from '#service/endpoint.ts';
import { htmlPage } from '#service/html-page.ts';
import { acceptInvite } from './guardians.ts';

/**
 * Also written into the page's script, so the form posts to the path it was loaded from.
 */
const PAGE = '/dev/guardian';

/** Stands in for the parents' program on this machine: whoever enters a code here becomes a new guardian. */
export function localGuardianPage(api: Api) {
  api.get(PAGE, { access: 'public', raw: true }, ({ reply }) => {
    reply.type('text/html');
    return htmlPage(
      '模拟家长绑定',
      `<form onsubmit="event.preventDefault(); accept(this.code.value)">
        <label>邀请码<input name="code" required autocomplete="off"></label>
        <button>绑定学生</button>
      </form>
      <p id="result" role="status"></p>
      <script>
        async function accept(code) {
          const headers = { 'Content-Type': 'application/json' };
          const answer = await fetch('${PAGE}', { method: 'POST', headers, body: JSON.stringify({ code }) });
          const { ok, error } = await answer.json();
          document.getElementById('result').textContent = ok ? '已绑定。' : error.message;
        }
      </script>`,
    );
  });

  // The length is limited before trimming, so blanks around the code count towards the 50.
  const body = z.object({ code: z.string().check(z.maxLength(50)) });
  api.post(PAGE, { access: 'public', body }, async ({ db, body: { code } }) => {
    // Comes first because the link needs a user id. Entering two codes here makes two guardians,
    // even for the same person.
    const [guardian] = await db
      .insert(users)
      .values({ kind: 'GUARDIAN', displayName: '家长', publicCode: drawCode(), registrationMethod: 'OTHER' })
      .returning({ id: users.id });
    return acceptInvite(db, guardian?.id as number, code);
  });
}
