/*
 * Serves a plain HTML page on which one picks a student and then claims, hands out and hands in
 * chores as that student. GET renders the chores of the student's active classes; the buttons post
 * to three routes, which pass the student id from the path on to claimTask, handOutPart and
 * handInPart. Those functions decide what is allowed, the page merely leaves out some buttons, and
 * after a success it reloads to show the new state.
 */
import { and, asc, eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { childOptions, option } from '#roster/service/local-child-options.ts';
import { listStudents } from '#roster/service/students.ts';
import { classes, classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import type { ClassServiceTask, ServiceSubtask } from '../../contract/service-tasks.ts';
import { serviceStatusLabel } from '../../model/service-tasks.ts';
import { listServiceTasks } from './chores.ts';
import { claimTask, handInPart, handOutPart } from './parts.ts';

const PAGE = '/dev/chores';
/**
 * Shared by the input field and the schema of the route, so that both stop at the same length.
 */
const LONGEST_TITLE = 200;

/** Stands in for the students' program on this machine: whoever opens it does the chores of any child. */
export function localChoresPage(api: Api) {
  // A missing or malformed id becomes an empty string instead of an error, and the page then shows
  // just the choice of a student.
  const chosen = z.object({ student: z.catch(z.uuid(), '') });
  api.get(PAGE, { access: 'public', raw: true, query: chosen }, async ({ db, reply, query: { student } }) => {
    reply.type('text/html');
    return htmlPage(
      '模拟学生端：我为人人',
      `<form method="get" onchange="this.submit()">
        <label>学生<select name="student">${await childOptions(db, student)}</select></label>
      </form>${student ? await choresOf(db, student) : ''}${SCRIPT}`,
    );
  });

  const ofTask = { access: 'public', params: z.object({ taskId: z.uuid(), studentId: z.uuid() }) } as const;
  api.post(`${PAGE}/:studentId/tasks/:taskId/claim`, ofTask, ({ db, params }) =>
    claimTask(db, params.taskId, params.studentId),
  );
  const part = z.object({
    title: trimmedText(LONGEST_TITLE),
    ownerStudentId: z.uuid(),
  });
  api.post(`${PAGE}/:studentId/tasks/:taskId/parts`, { ...ofTask, body: part }, ({ db, params, body }) =>
    handOutPart(db, params.taskId, params.studentId, body),
  );
  const ofPart = { access: 'public', params: z.object({ partId: z.uuid(), studentId: z.uuid() }) } as const;
  api.post(`${PAGE}/:studentId/parts/:partId/hand-in`, ofPart, ({ db, params }) =>
    handInPart(db, params.partId, params.studentId),
  );
}

async function choresOf(db: Db, studentId: string) {
  const memberships = await db
    .select({ classId: classes.id, className: classes.name, positions: classMemberships.classPositions })
    .from(classMemberships)
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .where(
      and(
        eq(classMemberships.studentId, studentId),
        eq(classMemberships.status, 'ACTIVE'),
        eq(classes.status, 'ACTIVE'),
      ),
    )
    .orderBy(asc(classes.name));
  const shown: string[] = [];
  for (const { classId, className, positions } of memberships) {
    const { tasks } = await listServiceTasks(db, classId);
    // Made once per class and reused for its chores. The officer is among the active members, too,
    // and can take a part of the chore.
    const members = (await listStudents(db, classId, 'ACTIVE')).map(({ id, fullName }) => option(id, fullName, ''));
    const office = positions.length > 0 ? positions.join('、') : '没有职务，不能认领';
    shown.push(
      `<h2>${escapeHtml(className)}</h2><p>${escapeHtml(office)}</p>`,
      tasks.length > 0 ? '' : '<p>现在没有班级小事。</p>',
      ...tasks.map((task) => choreOf(task, studentId, members.join(''))),
    );
  }
  return shown.join('');
}

function choreOf(task: ClassServiceTask, studentId: string, members: string): string {
  const here = `${PAGE}/${studentId}`;
  // The status is the one worked out by the list, so a claimer who has lost the office gets no
  // form: the chore then reads as PUBLISHED or COMPLETED.
  const isMine = task.status === 'CLAIMED' && task.claimedByStudentId === studentId;
  const handOut = `<form data-to="${here}/tasks/${task.id}/parts">
    <label>分包<input name="title" required maxlength="${LONGEST_TITLE}" autocomplete="off"></label>
    <label>负责人<select name="ownerStudentId">${members}</select></label>
    <button>拆分给同学</button><p role="status"></p>
  </form>`;
  // The claim button also appears for students without an office; claimTask refuses them, and its
  // message shows up in the form.
  return `<h3>${escapeHtml(task.title)}（${serviceStatusLabel(task.status)}）</h3>
    ${task.description ? `<p>${escapeHtml(task.description)}</p>` : ''}
    ${task.status === 'PUBLISHED' ? press(`${here}/tasks/${task.id}/claim`, '认领') : ''}
    ${task.subtasks.map((part) => partOf(part, studentId)).join('')}
    ${isMine ? handOut : ''}`;
}

function partOf({ id, title, status, ownerStudentId, ownerName }: ServiceSubtask, studentId: string): string {
  // The same two statuses that handInPart accepts: a new part and a returned one.
  const isToDo = ownerStudentId === studentId && (status === 'ASSIGNED' || status === 'REJECTED');
  // The line of text is escaped here, but the button's label goes in raw, because press escapes it
  // and doing it twice would show the entities.
  return `<p>${escapeHtml(`${title} · ${ownerName} · ${serviceStatusLabel(status)}`)}</p>
    ${isToDo ? press(`${PAGE}/${studentId}/parts/${id}/hand-in`, `提交「${title}」`) : ''}`;
}

const press = (to: string, label: string) =>
  `<form data-to="${to}"><button>${escapeHtml(label)}</button><p role="status"></p></form>`;

/**
 * Takes over the forms marked with data-to: their fields are posted as one object, a success
 * reloads the page, and a failure writes its message as plain text into the status line of that
 * form. The choice of student has no such mark and is submitted by the browser itself.
 */
const SCRIPT = `
<script type="module">
  import { post } from '/post.js';
  for (const form of document.querySelectorAll('[data-to]')) {
    form.onsubmit = (event) => {
      event.preventDefault();
      post(form.dataset.to, Object.fromEntries(new FormData(form))).then(
        () => location.reload(),
        (error) => { form.querySelector('[role=status]').textContent = error.message; },
      );
    };
  }
</script>`;
