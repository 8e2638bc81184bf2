/*
 * Serves an HTML page on which one picks a child, and optionally one of the child's guardians, to
 * see the tasks and published scores as that viewer would. The choice travels in the query string,
 * so each change of the form loads the page anew. Answers go from the page's script to two POST
 * routes, one for text or a plain click and one for a picture; both end in `handIn`, after which
 * the page reloads.
 */
import { and, eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { homeworkStatusBadge } from '#roster/model/homework-status.ts';
import { childOptions, option } from '#roster/service/local-child-options.ts';
import { guardianLinks } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import { FileBody } from '#service/receive-file.ts';
import { type CheckinMode, PICTURE_MAX_BYTES, PICTURE_TYPES, type SubmissionStatus } from '../../contract/checkin.ts';
import { descriptionOf } from '../../model/chain-checkin.ts';
import { scoreStatusLabel } from '../../model/score-status.ts';
import { familyScores } from '../published-scores.ts';
import { receivePicture } from './pictures.ts';
import { handIn, tasksOfStudent } from './student-tasks.ts';

const PAGE = '/dev/homework';

/** Stands in for the students' and parents' programs on this machine: whoever opens it answers for any child. */
export function localHomeworkPage(api: Api) {
  // A missing or malformed id becomes '' instead of an error, so the page also opens with nothing
  // chosen. The code below takes '' for no child, or for the child as viewer.
  const chosen = z.object({ student: z.catch(z.uuid(), ''), guardian: z.catch(z.uuid(), '') });
  api.get(PAGE, { access: 'public', raw: true, query: chosen }, async ({ db, reply, query }) => {
    reply.type('text/html');
    const { student } = query;
    const links = student ? await guardiansOf(db, student) : [];
    // Another child was chosen: the guardian of the last one sees nothing of this one.
    const guardian = links.some(({ id }) => id === query.guardian) ? query.guardian : '';
    const body = student ? (await homeworkOf(db, student, guardian)) + (await scoresOf(db, student, guardian)) : '';
    const viewers = links.map(({ id, relation }) => option(id, relation, guardian));
    return htmlPage(
      '模拟学生端与家长端',
      `<form onchange="this.submit()">
        <label>学生<select name="student">${await childOptions(db, student)}</select></label>
        <label>查看身份<select name="guardian">${option('', '学生本人', guardian)}${viewers.join('')}</select></label>
      </form>${body}${SCRIPT}`,
    );
  });

  const params = z.object({ taskId: z.uuid(), studentId: z.uuid() });
  // `homeworkOf` builds the same address by hand for its forms, and the script appends `/picture`;
  // change all three together.
  const answer = `${PAGE}/tasks/:taskId/students/:studentId`;
  // Optional because a one-click form has no text field: the script's `text` is then undefined,
  // and JSON.stringify leaves it out, sending `{}`.
  const text = z.object({ text: z.optional(z.string()) });
  api.post(answer, { access: 'public', params, body: text }, ({ db, params: { taskId, studentId }, body }) =>
    handIn(db, taskId, studentId, { text: body.text?.trim() }),
  );
  const picture = new FileBody(PICTURE_MAX_BYTES, PICTURE_TYPES);
  // The file is stored first, and the `{ assetRef }` that comes back is handed in as the answer,
  // in the place where the other route passes `{ text }`.
  api.post(`${answer}/picture`, { access: 'public', params, body: picture }, async ({ db, ctx, params, body }) =>
    handIn(db, params.taskId, params.studentId, await receivePicture(db, ctx, body)),
  );
}

/**
 * Ended links are left out, and since the page accepts only a guardian from this list, an old link
 * in the address falls back to the child's own view.
 */
const guardiansOf = (db: Db, studentId: string) =>
  db
    .select({ id: guardianLinks.id, relation: guardianLinks.relation })
    .from(guardianLinks)
    .where(and(eq(guardianLinks.studentId, studentId), eq(guardianLinks.status, 'ACTIVE')));

/**
 * A voided submission reads like none at all: the child sees the task as not handed in.
 */
const STATUS_TEXTS: Record<SubmissionStatus, string> = {
  PENDING: '未提交',
  SUBMITTED: '已提交',
  APPROVED: '老师已通过',
  REVISION_REQUIRED: '需要订正',
  VOID: '未提交',
};

/**
 * The script relies on these fields: it reads the text by the name `text` and finds the file by
 * its input type.
 */
const ANSWER_FIELDS: Record<CheckinMode, string> = {
  ONE_CLICK: '<button>我已完成</button>',
  TEXT: '<label>文字回执<input name="text" required autocomplete="off"></label><button>提交</button>',
  IMAGE: '<label>图片<input type="file" accept="image/*" required></label><button>提交</button>',
};

async function homeworkOf(db: Db, studentId: string, guardian: string) {
  const tasks = await tasksOfStudent(db, studentId, guardian ? 'GUARDIAN' : 'STUDENT');
  if (tasks.length === 0) return '<p>现在没有作业或任务。</p>';
  // Keeps month to minute: "2024-03-05T08:30:00" becomes "03-05 08:30".
  const time = (instant: Date) => shanghaiTimeOf(instant).slice(5, 16).replace('T', ' ');
  const shown = tasks.map(({ task, className, submission, noted, canHandIn }) => {
    const facts = [className, task.category, `${time(task.startsAt)} 至 ${time(task.dueAt)}`];
    // A noted state wins over the submission's own status; with neither, the task counts as
    // PENDING.
    const status = noted ? homeworkStatusBadge(noted).label : STATUS_TEXTS[submission?.status ?? 'PENDING'];
    const feedback = submission?.feedback ? `：${submission.feedback}` : '';
    return `<h2>${escapeHtml(task.name)}</h2>
      <p>${escapeHtml(facts.filter(Boolean).join(' · '))}</p>
      <p>${escapeHtml(descriptionOf(task))}</p>
      <p><strong>${status}</strong>${escapeHtml(feedback)}</p>
      ${canHandIn ? `<form data-answer="${PAGE}/tasks/${task.id}/students/${studentId}">${ANSWER_FIELDS[task.mode]}</form>` : ''}`;
  });
  return shown.join('');
}

async function scoresOf(db: Db, studentId: string, guardian: string) {
  const shown = (await familyScores(db, studentId, guardian)).map(({ status, rawScore, fullScore, ...exam }) => {
    // Only PRESENT has numbers to show, such as "87 / 100"; any other status is shown by its
    // label.
    const score = status === 'PRESENT' ? `${rawScore} / ${fullScore}` : scoreStatusLabel(status);
    return `<li>${escapeHtml(`${exam.occurredOn} ${exam.title} · ${exam.subjectName}：${score}`)}</li>`;
  });
  return shown.length > 0 ? `<h2>已发布成绩</h2><ul>${shown.join('')}</ul>` : '';
}

/**
 * The script looks for the forms as soon as it is parsed, so it has to stand after the body in the
 * page. A picture is sent as raw bytes, anything else as JSON; a refusal is written under the
 * forms without a reload, which keeps what was entered.
 */
const SCRIPT = `
<p id="result" role="status"></p>
<script>
  async function send(address, type, body) {
    const answer = await fetch(address, { method: 'POST', headers: { 'Content-Type': type }, body });
    const { ok, error } = await answer.json();
    if (ok) location.reload();
    else document.getElementById('result').textContent = error.message;
  }
  for (const form of document.querySelectorAll('[data-answer]')) {
    form.onsubmit = (event) => {
      event.preventDefault();
      const picture = form.querySelector('[type=file]')?.files[0];
      if (picture) send(form.dataset.answer + '/picture', 'application/octet-stream', picture);
      else send(form.dataset.answer, 'application/json', JSON.stringify({ text: form.text?.value }));
    };
  }
</script>`;
