// On the page of a public resource: its marks, and what is noted of its visitors.
import { post } from './post.js';

const API = '/api/kelvo/v1/public-resources';
const VISITOR = 'kelvo.platform.traffic.visitor.v1';
const bar = document.querySelector('[data-resource]');
const resourceId = bar.dataset.resource;
const isSignedIn = 'signedIn' in bar.dataset;
const error = document.getElementById('error');

/** Browsers offer `crypto.randomUUID` on https and localhost only. */
function randomId() {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6] & 0x0f) | 0x40;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}

function visitorId() {
  try {
    const id = localStorage.getItem(VISITOR) ?? randomId();
    localStorage.setItem(VISITOR, id);
    return id;
  } catch {
    return randomId();
  }
}

const visitor = visitorId();

/** Arrives even when the page is left at that moment. */
function note(kind, fileId) {
  const visit = { id: randomId(), visitorId: visitor, kind, resourceId, fileId };
  navigator.sendBeacon(`${API}/visits`, new Blob([JSON.stringify(visit)], { type: 'application/json' }));
  return visit.id;
}

note('DETAIL');

const preview = document.querySelector('main img');
if (preview) {
  const seen = new IntersectionObserver(([entry]) => {
    if (!entry.isIntersecting) return;
    seen.disconnect();
    note('PREVIEW');
  });
  seen.observe(preview);
}

for (const link of document.querySelectorAll('[data-file]')) {
  const fileId = link.dataset.file;
  link.addEventListener('click', () => {
    note('INTENT', fileId);
    if (isSignedIn) return;
    const promptEventId = note('AUTH_PROMPT', fileId);
    try {
      sessionStorage.setItem('kelvoResourceAuthPrompt', JSON.stringify({ promptEventId, fileId }));
    } catch {
      // Then nobody hears that the visitor came back.
    }
  });
}

for (const button of document.querySelectorAll('[data-mark]')) {
  button.addEventListener('click', async () => {
    if (button.ariaBusy === 'true') return; // not disabled: the keyboard's focus stays here
    const { mark } = button.dataset;
    const isMarked = button.getAttribute('aria-pressed') === 'true';
    button.ariaBusy = 'true';
    error.textContent = '';
    try {
      const marks = await post(`${API}/${resourceId}/marks`, { [mark]: !isMarked });
      button.setAttribute('aria-pressed', String(marks[mark]));
    } catch (failure) {
      error.textContent = `⚠️ ${failure.message}`;
    }
    button.ariaBusy = 'false';
  });
}
