/*
 * Keeps the start controls in step with the session's minutes and with what the microphone allows.
 * The current offer and the last microphone error are module state; whatever changes them or the
 * minutes ends in showOffer, which rewrites the button and the warning from them. The duration has
 * three ways in, row, field and caller, and applyDurationMinutes brings them together. The
 * controls are looked up as the module loads, so the page must already hold them.
 */
import type { MicPermission } from './mic.ts';
import { element, setText } from './page.ts';
import {
  HUSH_GROVE_DURATION_MINUTES_MAX,
  HUSH_GROVE_DURATION_MINUTES_MIN,
  normalizeHushGroveDurationMinutes,
} from './rules.ts';
import type { SceneKey } from './scene.ts';
import type { Session } from './session.ts';
import { storeSetting } from './settings-storage.ts';

export const DURATION_STORAGE_KEY = 'mossden.duration.minutes.v1';

/** What the next press of the start button does; its label and the warning line follow from this alone. */
type StartOffer = 'judged' | 'authorize' | 'denied' | 'timerOnly';

/**
 * Warnings are functions because the timer-only text names minutes and an error known only when it
 * is shown. An empty text hides the line.
 */
const OFFERS: Record<StartOffer, { label: string; warning: (minutes: number, error: string) => string }> = {
  judged: { label: '开 始 晚 修', warning: () => '' },
  authorize: { label: '授权麦克风并开始', warning: () => '' },
  denied: {
    label: '检查麦克风权限后开始',
    warning: () => '当前浏览器已拒绝麦克风权限。请点击地址栏的锁形图标，在麦克风权限中选择“允许”，再重新点击开始。',
  },
  timerOnly: {
    label: '仍然开始（不判定安静）',
    warning: (minutes, error) => `麦克风不可用：${error}。本次不做安静判定，只按时间陪着走完 ${minutes} 分钟。`,
  },
};

const SCENE_TITLES: Record<SceneKey, string> = { forest: '苔谷', aquarium: '苔谷水族馆' };

const startButton = element('go', HTMLButtonElement);
const warningLine = element('mic-warn');
const customMinutes = element('custom-minutes', HTMLInputElement);

let offer: StartOffer = 'judged';
let micError = '';

export function updateSceneTitle(scene: SceneKey, locked: boolean): void {
  setText(element('scene-title'), SCENE_TITLES[scene]);
  document.title = `${SCENE_TITLES[scene]} · ${locked ? '离线版' : '在线体验'}`;
}

/** Puts every choice of a row to use and marks the pressed button alone. */
export function pickRow(rowId: string, valueAttribute: string, action: (value: string) => void): void {
  for (const button of element(rowId).querySelectorAll('button')) {
    button.onclick = () => {
      const value = button.getAttribute(valueAttribute) ?? '';
      // Marking comes before the action, so an action that settles on another value can mark the
      // row again and have the last word.
      markRow(rowId, valueAttribute, value);
      action(value);
    };
  }
}

export function markRow(rowId: string, valueAttribute: string, value: string): void {
  for (const button of element(rowId).querySelectorAll('button')) {
    // A value that no button carries, such as a typed number of minutes, leaves the whole row
    // unpressed.
    button.setAttribute('aria-pressed', String(button.getAttribute(valueAttribute) === value));
  }
}

/**
 * Takes any value; the normalizer also gets the present minutes to work from. With persist false,
 * session and page change but nothing is stored.
 */
export function applyDurationMinutes(session: Session, value: unknown, persist = true): void {
  session.minutes = normalizeHushGroveDurationMinutes(value, session.minutes);
  const minutes = String(session.minutes);
  if (customMinutes.value !== minutes) customMinutes.value = minutes;
  setText(element('dur-label'), `本次 ${minutes} 分钟`);
  markRow('mins', 'data-minutes', minutes);
  // The timer-only warning names the minutes, so it must be written anew.
  showOffer(session);
  if (persist) storeSetting(DURATION_STORAGE_KEY, minutes);
}

/** Typing applies every usable number at once; leaving the field settles what is left in it. */
export function wireCustomMinutes(session: Session): void {
  let edited = false;
  customMinutes.oninput = () => {
    edited = true;
    // Number('') would be 0. NaN fails both comparisons below, so an emptied field changes nothing
    // while the user is still typing.
    const minutes = customMinutes.value.trim() === '' ? Number.NaN : Number(customMinutes.value);
    const usable = minutes >= HUSH_GROVE_DURATION_MINUTES_MIN && minutes <= HUSH_GROVE_DURATION_MINUTES_MAX;
    if (usable && Number.isInteger(minutes)) applyDurationMinutes(session, minutes);
  };
  customMinutes.onblur = () => {
    // Without the flag, merely passing through the field would apply and store its value.
    if (edited) applyDurationMinutes(session, customMinutes.value);
    edited = false;
  };
  customMinutes.onkeydown = (event) => {
    // Leaving the field runs the blur handler, which does the settling.
    if (event.key === 'Enter') customMinutes.blur();
  };
}

export function showMicPermissionHint(session: Session, permission: MicPermission): void {
  if (permission === 'denied') offer = 'denied';
  else if (permission === 'prompt') offer = 'authorize';
  showOffer(session);
}

export function offerTimerOnly(session: Session, error: string): void {
  offer = 'timerOnly';
  micError = error;
  showOffer(session);
}

export function wireStartButton(start: () => void, startTimerOnly: () => void): void {
  // The offer is read at the press, so wiring once is enough however often it changes.
  startButton.onclick = () => (offer === 'timerOnly' ? startTimerOnly() : start());
}

export function lockStartButton(): void {
  startButton.disabled = true;
}

/** A disabled button has lost the focus, so a dialog that opens next could not give it back. */
export function unlockStartButton(): void {
  startButton.disabled = false;
  startButton.focus();
}

function showOffer(session: Session): void {
  const { label, warning } = OFFERS[offer];
  setText(startButton, label);
  setText(warningLine, warning(session.minutes, micError));
  warningLine.hidden = warningLine.textContent === '';
}
