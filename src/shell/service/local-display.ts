import { eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { FileBody, keepFile } from '#service/files.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import { reminders } from './reminder-tables.ts';
import { answerReminder, listReminders } from './reminders.ts';

const PAGE = '/dev/display';
const VOICE_MAX_BYTES = 5 * 1024 * 1024;
const VOICE_TYPES = ['audio/webm', 'audio/ogg', 'audio/mpeg', 'audio/mp4', 'audio/wav'];
/** A child's voice is not kept for good, also when nobody deletes the reminder. */
const VOICE_LIFE_MS = 90 * 86_400_000;

/** Stands in for the classroom displays on this machine: whoever opens the page answers as the students do. */
export function localDisplayPage(api: Api) {
  api.get(PAGE, { access: 'public', raw: true }, async ({ db, reply }) => {
    reply.type('text/html');
    const shown = await shownReminders(db);
    return htmlPage('模拟班级大屏', shown.length > 0 ? shown.join('') + SCRIPT : '<p>现在没有要展示的个人提醒。</p>');
  });

  const params = z.object({ reminderId: z.uuid(), studentId: z.uuid() });
  const answer = `${PAGE}/reminders/:reminderId/students/:studentId`;
  const text = z.object({ text: z.string().check(z.trim(), z.maxLength(500)) });
  api.post(answer, { access: 'public', params, body: text }, async ({ db, params, body }) => {
    await answerReminder(db, params.reminderId, params.studentId, body.text ? body : { received: true });
  });
  const voice = new FileBody(VOICE_MAX_BYTES, VOICE_TYPES);
  api.post(`${answer}/voice`, { access: 'public', params, body: voice }, async ({ db, ctx, params, body }) => {
    const expiresAt = new Date(Date.now() + VOICE_LIFE_MS);
    const voiceId = await keepFile(db, ctx, body, { kind: 'REMINDER_VOICE', expiresAt });
    await answerReminder(db, params.reminderId, params.studentId, { voiceId });
  });
}

async function shownReminders(db: Db): Promise<string[]> {
  const inClasses = await db
    .selectDistinct({ id: classes.id, name: classes.name })
    .from(reminders)
    .innerJoin(classes, eq(classes.id, reminders.classId))
    .orderBy(classes.name);
  const sections: string[] = [];
  for (const { id, name } of inClasses) {
    for (const reminder of await listReminders(db, id, false)) {
      if (reminder.status !== 'ACTIVE') continue;
      const students = reminder.recipients.map(
        ({ studentId, studentName, ...reply }) => `
        <form data-address="${PAGE}/reminders/${reminder.id}/students/${studentId}">
          <label>${escapeHtml(studentName)}${reply.receivedAt ? '（已收到）' : ''}
            <input name="text" maxlength="500" placeholder="文字回复；留空表示收到" autocomplete="off"></label>
          <button>回复</button>
          <button type="button" data-record>开始录音</button>
          <label>或选择一段录音<input type="file" accept="audio/*"></label>
        </form>`,
      );
      sections.push(`<h2>${escapeHtml(name)}：${escapeHtml(reminder.content)}</h2>${students.join('')}`);
    }
  }
  return sections;
}

const SCRIPT = `
<p id="result" role="status"></p>
<script>
  async function send(address, type, body) {
    const answer = await fetch(address, { method: 'POST', headers: { 'Content-Type': type }, body });
    const { ok, error } = await answer.json();
    if (ok) location.reload();
    else document.getElementById('result').textContent = error.message;
  }
  const sendVoice = (form, sound) => send(form.dataset.address + '/voice', 'application/octet-stream', sound);

  for (const form of document.forms) {
    form.onsubmit = (event) => {
      event.preventDefault();
      send(form.dataset.address, 'application/json', JSON.stringify({ text: form.text.value }));
    };
    form.querySelector('[type=file]').onchange = ({ target }) => sendVoice(form, target.files[0]);
    const record = form.querySelector('[data-record]');
    record.onclick = async () => {
      const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
      const recorder = new MediaRecorder(microphone);
      const parts = [];
      recorder.ondataavailable = ({ data }) => parts.push(data);
      recorder.onstop = () => {
        microphone.getTracks().forEach((track) => track.stop());
        sendVoice(form, new Blob(parts));
      };
      recorder.start();
      record.textContent = '停止并发送';
      record.onclick = () => recorder.stop();
    };
  }
</script>`;
