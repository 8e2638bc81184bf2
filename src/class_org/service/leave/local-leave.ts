/*
 * Takes in leave on behalf of a guardian, cancels it, and renders the HTML forms that do both. The
 * entry form offers one option per active guardian link and sends the link's id; the post handler
 * turns that id back into a student and a guardian. Each plan shown gets a small form of its own,
 * whose target carries the plan's id. The forms and the routes share the `LEAVE` path and the
 * limit on the reason's length, so they change together.
 */
import { and, asc, eq, gte } from 'drizzle-orm';
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { guardianLinks, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { escapeHtml } from '#service/html-page.ts';
import { leavePlans } from '../tables.ts';

const LEAVE = '/dev/guardian/leave';
const LONGEST_REASON = 200;
const MOST_SHOWN = 100;

/**
 * ISO dates of this form sort as text in calendar order, so comparing strings is enough. Equal
 * dates pass and mean one day.
 */
const entered = z
  .object({
    linkId: z.uuid(),
    startDate: z.iso.date(),
    endDate: z.iso.date(),
    reason: trimmedText(LONGEST_REASON, 0),
  })
  .check(z.refine(({ startDate, endDate }) => startDate <= endDate));

/** Leave as the parents' program enters it, on the page that stands in for that. */
export function localLeaveEndpoints(api: Api) {
  // The body names only the link. The student and the guardian come from the stored link, so the
  // two in a plan match each other.
  api.post(LEAVE, { access: 'public', body: entered }, async ({ db, body: { linkId, ...days } }) => {
    const [link] = await db
      .select()
      .from(guardianLinks)
      .where(and(eq(guardianLinks.id, linkId), eq(guardianLinks.status, 'ACTIVE')));
    // An unknown link and one that is no longer active get the same answer, and nothing is
    // inserted.
    if (!link) return fail(404, 'NOT_FOUND', '家长与学生的绑定已失效');
    await db.insert(leavePlans).values({ ...days, studentId: link.studentId, setByUserId: link.guardianUserId });
  });
  const params = z.object({ planId: z.uuid() });
  api.post(`${LEAVE}/:planId/cancel`, { access: 'public', params }, async ({ db, params: { planId } }) => {
    // The row is kept and only its status changes, so a read with `includeCanceled` still finds
    // it.
    await db.update(leavePlans).set({ status: 'CANCELED', updatedAt: new Date() }).where(eq(leavePlans.id, planId));
  });
}

/** A form for each parent that is linked to a child, with the child's leave from today on. */
export async function leaveForms(db: Db): Promise<string> {
  // The link's id breaks ties between equal names, which keeps the order, and the cut at 100, the
  // same from one call to the next.
  const links = await db
    .select({ id: guardianLinks.id, relation: guardianLinks.relation, name: students.fullName })
    .from(guardianLinks)
    .innerJoin(students, eq(students.id, guardianLinks.studentId))
    .where(eq(guardianLinks.status, 'ACTIVE'))
    .orderBy(asc(students.fullName), asc(guardianLinks.id))
    .limit(MOST_SHOWN);
  if (links.length === 0) return '';
  const today = shanghaiToday();
  // Comparing the last day keeps leave that is under way: a plan from yesterday to today is still
  // listed, one that ended yesterday is not.
  const plans = await db
    .select({ plan: leavePlans, name: students.fullName })
    .from(leavePlans)
    .innerJoin(students, eq(students.id, leavePlans.studentId))
    .where(and(eq(leavePlans.status, 'ACTIVE'), gte(leavePlans.endDate, today)))
    .orderBy(asc(leavePlans.startDate))
    .limit(MOST_SHOWN);
  // A child with two linked guardians appears twice, once per relation, since the value is the
  // link's id and not the student's.
  const children = links.map(
    ({ id, name, relation }) => `<option value="${id}">${escapeHtml(`${name}的${relation}`)}</option>`,
  );
  const cancelling = plans.map(({ plan, name }) => {
    const text = `${name}：${plan.startDate} 至 ${plan.endDate} ${plan.reason}`;
    // The name and the reason are entered text, so the whole line is escaped before it goes into
    // the markup.
    return `<form data-to="${LEAVE}/${plan.id}/cancel" data-done="已取消。">
      <p>${escapeHtml(text)}</p><button>取消请假</button><p role="status"></p>
    </form>`;
  });
  return `
    <h2>请假</h2>
    <form data-to="${LEAVE}" data-done="已提交。">
      <label>身份<select name="linkId">${children.join('')}</select></label>
      <label>第一天<input type="date" name="startDate" required value="${today}"></label>
      <label>最后一天<input type="date" name="endDate" required value="${today}"></label>
      <label>原因<input name="reason" maxlength="${LONGEST_REASON}" autocomplete="off"></label>
      <button>提交请假</button>
      <p role="status"></p>
    </form>
    ${cancelling.join('')}`;
}
