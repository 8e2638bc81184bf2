/*
 * Draws up to three unanswered reminders as bands on a class display and runs the `answers`
 * dialog, where students reply by text or voice. `showReminders` puts the current list and the
 * refresh callback into module state, from which the bands and the dialog are drawn. A reply from
 * either place goes through `send`, which posts it, awaits the refresh and then redraws the dialog
 * if it is open. Closing or redrawing the dialog drops a recording that is still under way.
 */
import { byId, make, show } from './elements.js';
import { ask } from './service.js';

const MOST_BANDS = 3;
/** With more of them a reminder begins with what they are called for. */
const FEW_NAMES = 6;

const MINUTE = 60_000;
const LONGEST_RECORDING = 5 * MINUTE;

let reminders = [];
let answered = () => {};
/** The reminder that is being answered; null for all. */
let chosen = null;

let closing;
/** Whoever walks away leaves the screen to the class. */
function closeIn(ms) {
  // One timer serves the dialog. Left running, an earlier minute would close it in the middle of a
  // recording that has just been given five.
  clearTimeout(closing);
  closing = setTimeout(() => byId('answers').close(), ms);
}
for (const event of ['pointerdown', 'input']) byId('answers').addEventListener(event, () => closeIn(MINUTE));

/** Ends a recording that nobody will send. */
let dropRecording = () => {};
byId('answers').addEventListener('close', () => dropRecording());

/** Those that somebody has yet to answer, with the names of these. */
export const openReminders = () =>
  reminders
    .map(({ students, ...reminder }) => ({ ...reminder, missing: students.filter(({ hasReceived }) => !hasReceived) }))
    .filter(({ missing }) => missing.length > 0)
    .map((reminder) => ({ ...reminder, names: reminder.missing.map(({ name }) => name) }));

/** `afterAnswer` reads the screen again. */
export function showReminders(current, afterAnswer) {
  reminders = current;
  answered = afterAnswer;
  const open = openReminders();
  // With five open reminders, three get a band and two are folded into the `more` button, while
  // the count in the dataset stays at 3.
  const others = open.slice(MOST_BANDS);
  byId('reminders').dataset.count = Math.min(open.length, MOST_BANDS);
  show(byId('reminders'), open.length > 0 && open, () =>
    [...open.slice(0, MOST_BANDS).map(band), others.length > 0 && more(others)].filter(Boolean),
  );
}

const more = (others) =>
  make(
    'button',
    { className: 'more', onclick: () => openAnswers(null) },
    make('span', {}, `还有 ${others.length} 条提醒`),
    make('strong', {}, [...new Set(others.flatMap(({ names }) => names))].join('、')),
  );

function band({ id, content, missing, names }) {
  // With a single student missing it is clear who confirms, so an empty text is sent at once. With
  // several, the dialog has to ask which of them it is.
  const receive =
    missing.length === 1 ? () => send(`${id}/students/${missing[0].id}`, { text: '' }) : () => openAnswers(id);
  // All of them: a student who is only counted doesn't know that she is called.
  const called = make('strong', {}, names.join('、'));
  return make(
    'div',
    { className: 'band' },
    make(
      'p',
      { className: 'fitted' },
      ...(names.length > FEW_NAMES ? [`${content}\u2002`, called] : [called, content]),
    ),
    make('button', { onclick: () => openAnswers(id) }, '回复'),
    make('button', { onclick: receive }, '收到'),
  );
}

/**
 * `path` is `<reminder>/students/<student>`. A Blob, which a chosen File is too, goes to its
 * `/voice` address; anything else is sent as it is.
 */
async function send(path, body) {
  const isVoice = body instanceof Blob;
  try {
    await ask(`reminders/${path}${isVoice ? '/voice' : ''}`, 'POST', body);
    // Awaited before drawing, so that the dialog shows the refreshed list. If the refresh fails,
    // that too is reported below as an error.
    await answered();
    if (byId('answers').open) drawAnswers('已送出');
  } catch (error) {
    // The reminder's id is the first part of the path. The dialog narrows to it, and opens if the
    // answer came straight from a band.
    [chosen] = path.split('/');
    drawAnswers(error.status ? error.message : '网络异常，请稍后重试');
    if (!byId('answers').open) byId('answers').showModal();
  }
}

function openAnswers(id) {
  chosen = id;
  drawAnswers();
  byId('answers').showModal();
}

/** Drawn when it opens and after each answer: whoever is writing keeps the words. */
function drawAnswers(said = '') {
  const dialog = byId('answers');
  // The old nodes take the stop button with them, so a running recording ends here, unsent.
  dropRecording();
  closeIn(MINUTE);
  // Taken from `reminders`, not `openReminders`: students who have answered keep a form and can
  // write again.
  const asked = reminders.filter(({ id }) => !chosen || id === chosen);
  dialog.replaceChildren(
    ...asked.flatMap(({ id, content, students }) => [
      make('h2', {}, content),
      ...students.map((student) => answerForm(`${id}/students/${student.id}`, student)),
    ]),
    make('footer', {}, make('p', { role: 'status' }, said), make('button', { onclick: () => dialog.close() }, '关闭')),
  );
}

function answerForm(path, { name, hasReceived }) {
  const text = make('input', {
    maxLength: 500,
    placeholder: '写给老师的话',
    autocomplete: 'off',
    ariaLabel: `${name}的回复`,
  });
  const sound = make('input', { type: 'file', accept: 'audio/*', onchange: () => send(path, sound.files[0]) });
  const form = make(
    'form',
    {
      onsubmit(event) {
        event.preventDefault();
        send(path, { text: text.value });
      },
    },
    make('strong', {}, name),
    text,
    make('button', {}, hasReceived ? '回复' : '收到'),
    // A page without encryption has no microphone; then a recording can be chosen.
    navigator.mediaDevices ? recorder(path) : make('label', {}, '选择录音', sound),
  );
  return form;
}

function recorder(path) {
  const button = make('button', { type: 'button' }, '录音');
  button.onclick = async () => {
    try {
      const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
      const switchOff = () => {
        for (const track of microphone.getTracks()) track.stop();
      };
      // The dialog may have closed while the browser asked for permission. Its close event found
      // no recording to drop, so the microphone is switched off here.
      if (!byId('answers').open) return switchOff();
      const recording = new MediaRecorder(microphone);
      const parts = [];
      let isWanted = true;
      recording.ondataavailable = ({ data }) => parts.push(data);
      // The recorder hands over its last data before it stops, so `parts` is complete by now.
      recording.onstop = () => {
        switchOff();
        if (isWanted) send(path, new Blob(parts, { type: recording.mimeType }));
      };
      // A recorder already stopped by its button is left alone, as its sound is being sent.
      // Otherwise `isWanted` falls first, so that `onstop` only frees the microphone.
      dropRecording = () => {
        if (recording.state === 'inactive') return;
        isWanted = false;
        recording.stop();
      };
      recording.start();
      closeIn(LONGEST_RECORDING);
      button.textContent = '停止并发送';
      button.onclick = () => recording.stop();
    } catch {
      drawAnswers('没有找到可用的麦克风');
    }
  };
  return button;
}
