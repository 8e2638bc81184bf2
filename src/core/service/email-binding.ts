/*
 * Binds an e-mail address in two steps, joined by a grant. startEmailBinding counts the mail
 * against a daily allowance, stores user, address and confinedTo in a grant and mails its token as
 * a link. confirmEmailBinding has no session to go by: it learns from the grant alone who asked,
 * for which address and from what kind of session.
 */
import { giveBack, take } from '#service/allowances.ts';
import type { Db } from '#service/database/db.ts';
import type { Call } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { dropGrant, issueGrant, takeGrant } from '#service/grants.ts';
import { answerOnceMailed, deliver } from '#service/messages/deliver.ts';
import { sendMail } from '#service/messages/send.ts';
import type { SessionContext } from '#service/request-context.ts';
import { readSettings } from '#service/settings.ts';
import { bindIdentity, demandOwnOrFirstSignIn, identitiesOf } from './identities.ts';

const KIND = 'EMAIL_BINDING';
/**
 * The texts of the mail and of the answer name the 20 minutes in words, so they have to change
 * along with this.
 */
const LIFE_SECONDS = 20 * 60;

/**
 * Mails a link to the address; whoever opens it there confirms the binding, or learns that the address is another
 * user's.
 */
export async function startEmailBinding(db: Db, { user, confinedTo }: SessionContext, email: string) {
  const userId = user.id;
  const mails = { name: `mails of user ${userId}`, most: 20, minutes: 24 * 60 };
  if (await take(db, mails)) fail(429, 'TOO_MANY_MAILS', '今天发送的验证邮件过多，请明天再试');
  const grant = { kind: KIND, target: email, userId, data: { confinedTo }, lifeSeconds: LIFE_SECONDS };
  const { id, token } = await issueGrant(db, grant);
  // Behind the # the token reaches no server and no log. The request may name any host, the settings only ours.
  const link = `${readSettings().siteAddress}/confirm-email.html#${token}`;
  const mail = {
    to: email,
    subject: '确认绑定课岚网账号',
    text: `点击链接确认绑定课岚网账号，20 分钟内有效：${link}\n如果不是你本人操作，请忽略这封邮件。`,
  };
  // When the mail is refused, both earlier steps are undone: the grant goes, and the try doesn't
  // use up one of the day's 20.
  return answerOnceMailed(mail, {
    async refused(tx) {
      await dropGrant(tx, id);
      await giveBack(tx, mails.name);
    },
    answer: { ok: true, message: '验证邮件已发送，请在 20 分钟内点击邮件中的链接' },
  });
}

export async function confirmEmailBinding(
  { db, afterCommit }: Pick<Call<'public'>, 'db' | 'afterCommit'>,
  token: string,
) {
  const grant = await takeGrant(db, KIND, token);
  if (!grant?.userId) return fail(410, 'LINK_EXPIRED', '链接已失效，请重新发送验证邮件');
  const { confinedTo } = (grant.data ?? { confinedTo: null }) as Pick<SessionContext, 'confinedTo'>;
  // Judged when the link is opened, since the user may have gained a way to sign in or a place
  // elsewhere after asking.
  await demandOwnOrFirstSignIn(db, { user: { id: grant.userId }, confinedTo });
  // Read before bindIdentity, which deletes the former address.
  const before = (await identitiesOf(db, grant.userId)).get('EMAIL');
  await bindIdentity(db, grant.userId, { kind: 'EMAIL', subject: grant.target });
  if (before && before !== grant.target) {
    const warning = {
      to: before,
      subject: '课岚网登录邮箱已更换',
      text: '你的课岚网账号已更换登录邮箱。如果不是你本人操作，请尽快修改密码并联系管理员。',
    };
    // Waits for the commit, so that a binding that is rolled back warns nobody.
    afterCommit((database) => deliver(sendMail(database, warning), database));
  }
  return { email: grant.target };
}
