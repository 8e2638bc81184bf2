/*
 * Takes a photo when asked during a loud moment and runs the settings dialog that governs it. A
 * photo needs three things at once: the switch, the consent box and a camera permission won
 * through the authorize button. The switch and the interval are stored, while consent and
 * permission start afresh with the page. The setup must run before the controls respond, and
 * ending the session closes both the dialog and the camera.
 */
import { ensureCaptureCamera, hasCameraCapture, photograph, stopCaptureCamera } from './camera.ts';
import { saveThresholdCapture } from './capture-store.ts';
import {
  hideCaptureGallery,
  isCaptureGalleryOpen,
  openCaptureGallery,
  refreshCaptureGallery,
  revokeCaptureGalleryUrls,
  wireGallery,
} from './gallery.ts';
import { element, setText } from './page.ts';
import { DEFAULT_THRESHOLD_CAPTURE_COOLDOWN_SEC, THRESHOLD_CAPTURE_COOLDOWN_OPTIONS_SEC } from './rules.ts';
import { readSetting, storeSetting } from './settings-storage.ts';
import { toast } from './toast.ts';

const ENABLED_KEY = 'mossden.thresholdCapture.enabled';
const COOLDOWN_KEY = 'mossden.thresholdCapture.cooldown';
const REFUSED = ['NotAllowedError', 'SecurityError'];

/**
 * These lookups run as the module loads and throw on a missing or mistyped element, so the page's
 * markup has to be there first.
 */
const settings = element('capture-settings', HTMLDialogElement);
const enabledBox = element('threshold-capture-enabled', HTMLInputElement);
const consentBox = element('threshold-capture-consent', HTMLInputElement);
const cooldownSelect = element('threshold-capture-cooldown', HTMLSelectElement);
const authorizeButton = element('threshold-capture-authorize', HTMLButtonElement);

/** The boxes hold what they show: photos on or off, and consent. */
let permission: 'unknown' | 'granted' | 'denied' = 'unknown';
let taken = 0;
/**
 * A request that comes while a photo is under way is dropped, not queued.
 */
let inFlight = false;

export function captureCooldownSec(): number {
  return Number(cooldownSelect.value);
}

function arePhotosWanted(): boolean {
  return enabledBox.checked && consentBox.checked && permission === 'granted';
}

/** Asked for whenever the room is too loud and the interval has run out. */
export async function captureThresholdPhoto(): Promise<void> {
  if (!arePhotosWanted() || inFlight || !hasCameraCapture()) return;
  inFlight = true;
  try {
    const video = await ensureCaptureCamera();
    if (!video) return;
    const photo = await photograph(video);
    // The switch or the consent may have been withdrawn during the waits above; the photo is then
    // dropped before it is saved.
    if (!arePhotosWanted()) return;
    await saveThresholdCapture(photo);
    taken += 1;
    updateCaptureCounters();
    refreshCaptureGallery();
    toast('超过阈值，已抓拍并保存到本机');
  } catch (error) {
    const { name, message } = error as Error;
    // A refusal or a missing camera turns photos off, in storage too, until the user authorizes
    // again. Other errors leave the switch on, so the next request tries again.
    if (REFUSED.includes(name) || name === 'NotFoundError') {
      permission = 'denied';
      switchPhotos(false);
    }
    toast(message ? `自动抓拍失败：${message}` : '自动抓拍失败');
  } finally {
    inFlight = false;
  }
}

/** The camera goes off with the session; the settings could otherwise open it again. */
export function endThresholdPhotos(): void {
  closeCaptureSettings();
  stopCaptureCamera();
  updateCaptureCounters();
}

function updateCaptureCounters(): void {
  const on = enabledBox.checked;
  setText(element('m-captures'), `抓拍 ${taken} 张`);
  setText(element('capture-settings-state'), on ? '已开启' : '未开启');
  element('capture-settings-open').classList.toggle('on', on);
  element('end-captures').hidden = taken === 0;
  setText(element('end-captures-count'), `本次抓拍 ${taken} 张，照片只保存在这台电脑上`);
}

function switchPhotos(on: boolean): void {
  enabledBox.checked = on;
  storeSetting(ENABLED_KEY, on ? '1' : '0');
  // Switching off releases the camera at once; switching on opens nothing here.
  if (!on) stopCaptureCamera();
  updateCaptureCounters();
}

async function authorizeCamera(): Promise<void> {
  // Does not look at an earlier refusal, so this button is the way back from 'denied'.
  if (!consentBox.checked || !hasCameraCapture()) return;
  authorizeButton.disabled = true;
  try {
    const video = await ensureCaptureCamera();
    if (!video) return;
    permission = 'granted';
    switchPhotos(true);
    toast('已授权摄像头，照片只保存到本机');
  } catch (error) {
    permission = REFUSED.includes((error as Error).name) ? 'denied' : 'unknown';
    toast('摄像头授权失败，请检查浏览器权限');
  } finally {
    authorizeButton.disabled = false;
  }
}

function openCaptureSettings(): void {
  settings.showModal();
}

function closeCaptureSettings(): void {
  settings.close();
}

function readSettings(demonstration: boolean): void {
  // A demonstration shows the switch off but does not store that, so the user's own choice
  // survives it.
  enabledBox.checked = !demonstration && readSetting(ENABLED_KEY) === '1';
  // Consent is never restored, so a stored switch alone takes no photos.
  consentBox.checked = false;
  const stored = Number(readSetting(COOLDOWN_KEY));
  // Only a listed interval is accepted: a stored 45 becomes the default of 60.
  const known = THRESHOLD_CAPTURE_COOLDOWN_OPTIONS_SEC.some((option) => option === stored);
  cooldownSelect.value = String(known ? stored : DEFAULT_THRESHOLD_CAPTURE_COOLDOWN_SEC);
  for (const control of [enabledBox, consentBox, authorizeButton]) control.disabled = demonstration;
}

/** Demonstration sessions never take photos. */
export function setUpThresholdPhotos(demonstration: boolean): void {
  readSettings(demonstration);
  enabledBox.onchange = () => {
    switchPhotos(enabledBox.checked);
    if (enabledBox.checked && permission !== 'granted') toast('请先阅读说明并授权摄像头，抓拍才会生效');
  };
  cooldownSelect.onchange = () => storeSetting(COOLDOWN_KEY, cooldownSelect.value);
  consentBox.onchange = () => {
    // Withdrawn consent stops the camera but leaves the switch and the permission as they are.
    if (!consentBox.checked) stopCaptureCamera();
  };
  authorizeButton.onclick = authorizeCamera;

  element('capture-settings-open').onclick = openCaptureSettings;
  element('m-captures').onclick = openCaptureSettings;
  element('capture-settings-close').onclick = closeCaptureSettings;
  settings.onclick = (event) => {
    // A click on the backdrop has the dialog itself as its target, while one on a control inside
    // has that control.
    if (event.target === settings) closeCaptureSettings();
  };
  element('threshold-capture-gallery-toggle').onclick = () => {
    if (isCaptureGalleryOpen()) {
      hideCaptureGallery();
      return;
    }
    // The page behind a modal dialog takes no input, so the settings close before the gallery
    // opens.
    closeCaptureSettings();
    openCaptureGallery();
  };
  element('end-captures-open').onclick = openCaptureGallery;
  addEventListener('pagehide', () => {
    revokeCaptureGalleryUrls();
    stopCaptureCamera();
  });
  wireGallery();
  updateCaptureCounters();
}
