/*
 * Asks the service about the announcements and displays of a class. A call builds its path from
 * encoded ids, `write` adds method, body and key where something is changed, and
 * `sendDisplayRequest` brings back the bare data as `unknown`. What comes back is then normalised
 * and refused by `valid` when it makes no sense, replaced by a default, or merely cast to its
 * type. Most failures reach the caller as errors with words to show; live video keeps its failures
 * to itself. No state is kept here, so whoever calls must hold on to an idempotency key between
 * tries.
 */
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { textOf } from '#core/request/text-of.ts';
import { coursewareFileContentUrl, uploadCoursewareFile } from '#shell/personal/courseware/courseware-client.ts';
import {
  type Announcement,
  type AnnouncementDraft,
  type AnnouncementImage,
  normalizeAnnouncement,
} from '../contract/announcements.ts';
import type {
  DeviceRemark,
  DisplayAuthorizationApproval,
  DisplayAuthorizationRequest,
  DisplayDevice,
  NewViewerToken,
  ViewerToken,
} from '../contract/displays.ts';
import { normalizePowerPolicy, type PowerPolicy } from '../contract/power-policy.ts';
import { readList } from '../contract/read.ts';
import {
  type AutoPhotoSchedule,
  type AutoPhotoScheduleDraft,
  DEFAULT_AUTO_PHOTO_SCHEDULE,
  DEFAULT_QUIET_SCHEDULE,
  type QuietSchedule,
  type QuietScheduleDraft,
} from '../contract/schedules.ts';
import {
  type LiveSessionGrant,
  normalizeWatchMedia,
  normalizeWatchQuota,
  type WatchAction,
  type WatchActionReceipt,
  type WatchMedia,
  type WatchPayloads,
  type WatchQuota,
} from '../contract/watch.ts';
import { displayFailure, sendDisplayRequest } from './display-request.ts';

/**
 * Encoded, so that an id stays one segment of the path: "a/b" becomes "a%2Fb".
 */
const classPath = (classId: string) => `classes/${encodeURIComponent(classId)}`;
const devicePath = (deviceId: string) => `display-devices/${encodeURIComponent(deviceId)}`;
const requestPath = (requestToken: string) => `display-authorization-requests/${encodeURIComponent(requestToken)}`;

/**
 * Without a key the header is left out altogether. Fields that are undefined vanish in
 * `JSON.stringify`, so optional parts of a body need no check before.
 */
const write = (method: 'POST' | 'PUT', body: object, key?: string, signal?: AbortSignal): RequestInit => ({
  method,
  headers: key === undefined ? undefined : { 'Idempotency-Key': key },
  body: JSON.stringify(body),
  signal,
});

/**
 * Turns the null by which a normaliser says "unreadable" into an error with the given words. Only
 * null is refused: 0, "" and an empty list pass.
 */
function valid<Answer>(answer: Answer | null, refusal: string): Answer {
  if (answer === null) throw displayFailure(refusal);
  return answer;
}

/**
 * Anything but an array counts as an empty list, so a null answer shows no rows instead of an
 * error. The rows themselves aren't checked: `Row` is the caller's word for them.
 */
const listOrNone = <Row>(answer: unknown) => (Array.isArray(answer) ? answer : []) as Row[];

// Announcements

export async function listAnnouncements(
  classId: string,
  { includeInactive = false }: { includeInactive?: boolean } = {},
  signal?: AbortSignal,
): Promise<Announcement[]> {
  const query = includeInactive ? '?includeInactive=true' : '';
  const answer = await sendDisplayRequest(`${classPath(classId)}/announcements${query}`, { signal });
  // An empty list is a good answer; only one that can't be read is refused.
  return valid(readList(answer, normalizeAnnouncement), '班级公告数据格式无效。');
}

/** `key` stays the same until the announcement is published: sent again after a lost answer, it stands there once. */
export function createAnnouncement(
  classId: string,
  { content, marquee, priority, pinDurationMinutes = 0, category, expiresHours, imageFileId }: AnnouncementDraft,
  key: string,
  signal?: AbortSignal,
): Promise<unknown> {
  // The fields are named one by one, so anything else that a draft object carries isn't sent.
  // `pinDurationMinutes` goes out as 0 when it is missing, while a missing category, expiry or
  // image is left out.
  const body = {
    content: content.trim(),
    marquee,
    priority,
    pinDurationMinutes,
    category,
    expiresHours,
    imageFileId,
  };
  return sendDisplayRequest(
    `${classPath(classId)}/announcements`,
    write('POST', body, key, signal),
    '相同幂等键已用于不同的公告内容，请刷新后重试。',
  );
}

export function retireAnnouncement(id: string, key: string, signal?: AbortSignal): Promise<unknown> {
  // The words stand for a 409 only; other refusals keep their usual text.
  return sendDisplayRequest(
    `announcements/${encodeURIComponent(id)}/retire`,
    write('POST', {}, key, signal),
    '该公告已不在展示中，请刷新列表。',
  );
}

export async function uploadAnnouncementImage(
  _classId: string,
  file: File,
  signal?: AbortSignal,
): Promise<AnnouncementImage> {
  // The picture goes through the courseware client, whatever the class, and not through
  // `sendDisplayRequest`. Of the stored file only the five fields of `AnnouncementImage` are
  // handed on.
  const { id, mimeType, size, name, expiresAt } = (await uploadCoursewareFile(file, { signal })).file;
  return { id, mimeType, size, name, expiresAt };
}

export const announcementImageUrl = (fileId: string): string => coursewareFileContentUrl(fileId);

// Which displays may read a class

export async function listViewerTokens(classId: string, signal?: AbortSignal): Promise<ViewerToken[]> {
  return listOrNone(await sendDisplayRequest(`${classPath(classId)}/viewer-tokens`, { signal }));
}

export async function createViewerToken(classId: string, label: string, key: string): Promise<NewViewerToken> {
  const path = `${classPath(classId)}/viewer-tokens`;
  return (await sendDisplayRequest(path, write('POST', { label }, key))) as NewViewerToken;
}

/** Of a link or a paired display: they share their ids. */
export function revokeViewerToken(id: string, key: string): Promise<unknown> {
  return sendDisplayRequest(`viewer-tokens/${encodeURIComponent(id)}/revoke`, write('POST', {}, key));
}

export async function getDisplayAuthorizationRequest(
  requestToken: string,
  signal?: AbortSignal,
): Promise<DisplayAuthorizationRequest> {
  return (await sendDisplayRequest(requestPath(requestToken), { signal })) as DisplayAuthorizationRequest;
}

export async function approveDisplayAuthorizationRequest(
  requestToken: string,
  classId: string,
  deviceName: string,
  key: string,
): Promise<DisplayAuthorizationApproval> {
  const path = `${requestPath(requestToken)}/approve`;
  return (await sendDisplayRequest(path, write('POST', { classId, deviceName }, key))) as DisplayAuthorizationApproval;
}

export async function listDisplayDevices(
  classId: string,
  includeInactive = false,
  signal?: AbortSignal,
): Promise<DisplayDevice[]> {
  // The flag is always spelled out here, also when false; `listAnnouncements` sends it only when
  // true.
  const path = `${classPath(classId)}/display-devices?includeInactive=${includeInactive}`;
  return listOrNone(await sendDisplayRequest(path, { signal }));
}

/** Refused with 409 when somebody has changed the device since `expectedVersion`. An empty remark clears it. */
export async function updateDeviceRemark(
  deviceId: string,
  remark: string,
  expectedVersion: number,
  key: string,
  signal?: AbortSignal,
): Promise<DeviceRemark> {
  // A remark of nothing but blanks is trimmed to "" and so clears the old one too.
  const body = { remark: remark.trim(), expectedVersion };
  return (await sendDisplayRequest(`${devicePath(deviceId)}/remark`, write('PUT', body, key, signal))) as DeviceRemark;
}

// Watching and steering one display

export async function getWatchSnapshot(deviceId: string, signal?: AbortSignal): Promise<WatchQuota> {
  const answer = await sendDisplayRequest(`${devicePath(deviceId)}/watch-snapshot`, { signal });
  return valid(normalizeWatchQuota(answer), '掌上看班额度数据格式无效。');
}

export async function sendWatchAction<Action extends WatchAction>(
  deviceId: string,
  action: Action,
  payload: WatchPayloads[Action],
  key: string,
  signal?: AbortSignal,
): Promise<WatchActionReceipt> {
  const init = write('POST', { action, payload }, key, signal);
  const answer = await sendDisplayRequest(`${devicePath(deviceId)}/watch-actions`, init);
  // Both are needed: `ok` must be true itself, not just something truthy, and there must be an id.
  // `{ ok: true }` alone gives "", which becomes null below and is refused as unconfirmed.
  const commandId = isRecord(answer) && answer.ok === true ? textOf(answer.commandId) : '';
  return valid(commandId ? { ok: true, commandId } : null, '掌上看班操作未确认。');
}

/** The latest first. */
export async function listWatchMedia(deviceId: string, signal?: AbortSignal): Promise<WatchMedia[]> {
  const answer = await sendDisplayRequest(`${devicePath(deviceId)}/watch-media?limit=20`, { signal });
  return valid(readList(answer, normalizeWatchMedia), '掌上看班媒体数据格式无效。');
}

export async function getPowerPolicy(deviceId: string, signal?: AbortSignal): Promise<PowerPolicy> {
  const answer = await sendDisplayRequest(`${devicePath(deviceId)}/power-policy`, { signal });
  return valid(normalizePowerPolicy(answer), '设备策略数据格式无效。');
}

export async function savePowerPolicy(
  deviceId: string,
  policy: PowerPolicy,
  key: string,
  signal?: AbortSignal,
): Promise<PowerPolicy> {
  const answer = await sendDisplayRequest(`${devicePath(deviceId)}/power-policy`, write('PUT', policy, key, signal));
  // The saved policy may come wrapped as `{ policy }` or bare; both end in the same normaliser.
  // The caller gets what the service has stored, which needn't equal what was sent.
  const saved = isRecord(answer) && 'policy' in answer ? answer.policy : answer;
  return valid(normalizePowerPolicy(saved), '设备策略保存结果无效。');
}

/** Null when there is no live video to be had, for whatever reason: the pictures go on without it. */
export async function startLiveSession(deviceId: string, signal?: AbortSignal): Promise<LiveSessionGrant | null> {
  try {
    // A new key for each call: asking again is meant as another session, not as a repeat of the
    // last.
    const init = write('POST', {}, randomUuidV4(), signal);
    const answer = await sendDisplayRequest(`${devicePath(deviceId)}/live-sessions`, init);
    if (!isRecord(answer)) return null;
    const grant = { sessionId: textOf(answer.sessionId), url: textOf(answer.url), token: textOf(answer.token) };
    // All three are needed: `joinLiveVideo` takes the url and the token, `stopLiveSession` the id.
    // Half a grant counts as none.
    return grant.sessionId && grant.url && grant.token ? grant : null;
  } catch {
    // An abort ends here as well, so a caller that has left gets null and no `AbortError`. It must
    // look at its own signal if it has to know the difference.
    return null;
  }
}

/** A session that can't be stopped ends by itself. */
export async function stopLiveSession(deviceId: string, sessionId: string): Promise<void> {
  const path = `${devicePath(deviceId)}/live-sessions/${encodeURIComponent(sessionId)}/stop`;
  // Every failure is swallowed, so callers may leave this promise unawaited without an unhandled
  // rejection.
  await sendDisplayRequest(path, write('POST', {}, randomUuidV4())).catch(() => {});
}

// What the displays of a class do by themselves

export async function getQuietSchedule(classId: string, signal?: AbortSignal): Promise<QuietSchedule> {
  const saved = await sendDisplayRequest(`${classPath(classId)}/quiet-schedule`, { signal });
  // Only null or undefined gives way to the default. It is cloned, so that a form which changes
  // the schedule in place doesn't change the default for all others.
  return (saved as QuietSchedule | null) ?? structuredClone(DEFAULT_QUIET_SCHEDULE);
}

export async function saveQuietSchedule(classId: string, schedule: QuietScheduleDraft): Promise<QuietSchedule> {
  // The two schedules are the only things written here without an idempotency key.
  return (await sendDisplayRequest(`${classPath(classId)}/quiet-schedule`, write('PUT', schedule))) as QuietSchedule;
}

export async function getAutoPhotoSchedule(classId: string, signal?: AbortSignal): Promise<AutoPhotoSchedule> {
  const saved = await sendDisplayRequest(`${classPath(classId)}/auto-photo-schedule`, { signal });
  const defaults = structuredClone(DEFAULT_AUTO_PHOTO_SCHEDULE);
  if (!isRecord(saved)) return defaults;
  const { lockEnabled, entertainmentDomains: domains } = saved;
  const entertainmentDomains = Array.isArray(domains) ? domains : defaults.entertainmentDomains;
  // The order matters: saved fields cover the defaults, then the two checked ones cover what was
  // saved. `{ maxCount: 2 }` keeps every other default, but `lockEnabled` becomes false unless
  // true itself was saved. An empty list of sites is a choice and stays; only a value that is no
  // list falls back.
  return { ...defaults, ...saved, lockEnabled: lockEnabled === true, entertainmentDomains };
}

export async function saveAutoPhotoSchedule(
  classId: string,
  schedule: AutoPhotoScheduleDraft,
): Promise<AutoPhotoSchedule> {
  const path = `${classPath(classId)}/auto-photo-schedule`;
  return (await sendDisplayRequest(path, write('PUT', schedule))) as AutoPhotoSchedule;
}
