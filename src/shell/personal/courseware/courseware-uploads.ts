import { useSyncExternalStore } from 'react';
import { browserStore } from '#core/browser-store.ts';
import { fewAtOnce } from '#core/few-at-once.ts';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { createClosingQuestion } from '#core/page/unsaved-work.ts';
import { AccountContextChangedError } from '#core/request/errors.ts';
import { toastInfo, toastWarning } from '#core/toasts.tsx';
import { coursewareFileMaxBytes } from './courseware.ts';
import {
  coursewareErrorMessage,
  coursewareIdempotencyKey,
  listCourseware,
  uploadCoursewareFile,
} from './courseware-client.ts';

// Uploads go on while the teacher looks at other pages; only closing the tab ends them.

/** A browser opens six connections to a service: one stays free for all else that the workbench asks. */
const inTurn = fewAtOnce(5);

/** Names of the files on their way, by what tells one file from another. */
let onTheirWay: ReadonlyMap<string, string> = new Map();
const listeners = new Set<() => void>();
const askAtClosing = createClosingQuestion();

function setOnTheirWay(next: ReadonlyMap<string, string>): void {
  onTheirWay = next;
  askAtClosing(next.size > 0);
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const useUploadsOnTheirWay = () => useSyncExternalStore(subscribe, () => onTheirWay);

const keyOf = ({ name, size, lastModified }: File) => [name, size, lastModified].join('-');

/** Uploads without an answer, a reload included: the file may have arrived, and chosen again it must not stand there twice. */
const unanswered = browserStore<Record<string, string>>('kelvo.courseware.unanswered.v1', (stored) =>
  typeof stored === 'object' && stored !== null ? (stored as Record<string, string>) : {},
);
const MOST_UNANSWERED = 50;

const remember = (key: string, idempotencyKey: string) =>
  unanswered.change(({ [key]: _, ...others }) =>
    Object.fromEntries([...Object.entries(others), [key, idempotencyKey]].slice(-MOST_UNANSWERED)),
  );
const forget = (key: string) => unanswered.change(({ [key]: _, ...others }) => others);

async function sendOnce(file: File, key: string): Promise<void> {
  const earlier = unanswered.read()[key];
  const idempotencyKey = earlier ?? coursewareIdempotencyKey();
  remember(key, idempotencyKey);
  const { file: stored } = await uploadCoursewareFile(file, { idempotencyKey }).catch((error) => {
    // Refused once more, perhaps for its very key: the next try is a new one.
    if (earlier && !(error.cause instanceof TypeError)) forget(key);
    throw error;
  });
  forget(key);
  // The answer may be that of the earlier upload, whose file has been deleted since.
  if (earlier && !(await listCourseware()).files.some(({ id }) => id === stored.id)) await sendOnce(file, key);
}

async function send(file: File, onStored: () => void): Promise<void> {
  if (file.size > coursewareFileMaxBytes) {
    toastWarning(`${file.name} 超过 200MB`);
    return;
  }
  const key = keyOf(file);
  if (onTheirWay.has(key)) return;
  setOnTheirWay(new Map(onTheirWay).set(key, file.name));
  try {
    await inTurn(() => sendOnce(file, key));
    toastInfo(`${file.name} 已上传`);
  } catch (error) {
    // After a change of account the answer is dropped, and the list shows what came of it.
    if (error instanceof AccountContextChangedError) return;
    toastWarning(`${file.name}：${coursewareErrorMessage(error)}`, { duration: 8_000 });
  } finally {
    setOnTheirWay(new Map([...onTheirWay].filter(([other]) => other !== key)));
    onStored();
  }
}

/** `onStored` is called after each file, also after a failure: without an answer it may have arrived all the same. */
export function uploadFiles(files: File[], onStored: () => void): void {
  if (files.length > 0 && isGuestPreview()) requestGuestLogin();
  else for (const file of files) void send(file, onStored);
}
