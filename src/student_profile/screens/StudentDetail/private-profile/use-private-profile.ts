/*
 * Keeps a student's private profile through its whole cycle: `unlock` trades a purpose for a short
 * grant and reads with it, `save` sends an edit and reads again, and `revoke` drops grant, profile
 * and edit together. `begin` gives each unlock or save a signal, checked after every awaited
 * request before state is touched. What the page displays comes from the summary until `shown`
 * takes over. The edit state moves by events, apart from a conflict, which is set directly.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { localDateTimeString } from '#core/kit/calendar-days.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { messageOf } from '#core/request/errors.ts';
import { currentDataMode } from '#core/request/transport.ts';
import { toastSuccess } from '#core/toasts.tsx';
import {
  getStudentPrivateProfile,
  saveStudentPrivateProfile,
  unlockStudentProfile,
} from '#roster/client/private-profile.ts';
import {
  PROFILE_CONFIRMATION,
  type PrivateProfile,
  type PrivateProfileChange,
} from '#roster/contract/private-profile.ts';
import {
  canEditPrivateProfile,
  dimensionHasValue,
  draftFromPrivateProfile,
  type ObservationDraft,
  type PrivateProfileFailure,
  privateProfileFailureState,
} from '../../../model/private-profile.ts';
import {
  buildObservationPatch,
  nextPrivateProfileEditState,
  type PrivateProfileEditEvent,
  type PrivateProfileEditState,
} from '../../../model/private-profile-edit.ts';
import { type StudentPage, useStudentPage } from '../student-page.ts';

type PrivateProfileViewState = 'loading' | 'locked' | 'unlocked' | 'empty' | PrivateProfileFailure;

interface Shown {
  view: PrivateProfileViewState;
  message: string;
}

/** Lets the page read for a short time. By this computer's clock it ends at `endsAt`, whatever the service allows. */
interface HeldGrant {
  token: string;
  expiresAt: string;
  allowedActions: readonly string[];
  endsAt: number;
}

export interface ObservationEdit {
  draft: ObservationDraft;
  observedAt: string;
  reason: string;
  error: string;
  /** However often it is tried, one edit is one save. */
  idempotencyKey: string;
}

const LONGEST_GRANT_MS = 300_000;
const EXPIRED = '本次私密画像授权已过期，画像内容已清理。';

const hasValues = ({ dimensions }: PrivateProfile) => dimensions.some(dimensionHasValue);
const isOver = ({ endsAt }: HeldGrant) => Date.now() >= endsAt;

/** Before anything is unlocked, the page shows what the summary says. */
function beforeUnlocking({ data, error }: StudentPage['summary']): Shown {
  // An error goes before data, so a summary from an earlier load does not hide that the latest one
  // failed.
  if (error) return { view: privateProfileFailureState(error), message: messageOf(error, '暂时无法读取学生画像摘要') };
  return { view: data ? 'locked' : 'loading', message: '' };
}

/** What the service would refuse or misread is said here; else the change to be sent. */
function changeOf(profile: PrivateProfile, edit: ObservationEdit): PrivateProfileChange | string {
  // The trimmed text is both measured and sent, so blanks neither help to reach 2 characters nor
  // count towards the 500.
  const reason = edit.reason.trim();
  if (reason.length < 2) return '请填写保存原因（至少 2 个字）。';
  if (reason.length > 500) return '保存原因不得超过 500 个字符。';
  // The field holds local time without a zone: 08:00 at UTC+8 is sent as 00:00 UTC. A cleared
  // field gives an invalid date, on which `toISOString` would throw, hence the test first.
  const observedAt = new Date(edit.observedAt);
  if (Number.isNaN(observedAt.getTime())) return '请选择有效的观察时间。';
  const observations = buildObservationPatch(profile, edit.draft, observedAt.toISOString());
  // A string is a complaint from building the patch and goes to the teacher as it is. Otherwise
  // the change names the version the edit was based on.
  return typeof observations === 'string' ? observations : { expectedVersion: profile.version, reason, observations };
}

/** The private observations of the student on show. They live in this component's memory and nowhere else. */
export function usePrivateProfile() {
  const { student, summary: summaryLoad, rereadSummary } = useStudentPage();
  // After a failed load the summary counts as missing, which also switches `mayUnlock` off.
  const summary = summaryLoad.error ? null : summaryLoad.data;
  // Null until an unlocking or saving has been tried, or a grant revoked; from then on it hides
  // the summary's own state.
  const [shown, setShown] = useState<Shown | null>(null);
  const [grant, setGrant] = useState<HeldGrant | null>(null);
  const [profile, setProfile] = useState<PrivateProfile | null>(null);
  const [editState, setEditState] = useState<PrivateProfileEditState>('locked');
  const [edit, setEdit] = useState<ObservationEdit | null>(null);
  const [asking, setAsking] = useState({ isOpen: false, isBusy: false, error: '' });

  const isLive = currentDataMode() === 'LIVE';
  const mayUnlock = isLive && summary?.canUnlock === true;
  // Judged at each render. The clock passing `endsAt` causes no render by itself; the effect on
  // the grant does that by revoking it.
  const mayEdit =
    grant !== null && !isOver(grant) && canEditPrivateProfile(summary, grant.allowedActions, currentDataMode());
  const step = (event: PrivateProfileEditEvent) => setEditState((state) => nextPrivateProfileEditState(state, event));

  /** One reading or saving at a time: the next one, or leaving the page, makes what still comes of it void. */
  const chain = useRef<AbortController>(undefined);
  useEffect(() => () => chain.current?.abort(), []);
  function begin(): AbortSignal {
    chain.current?.abort();
    chain.current = new AbortController();
    return chain.current.signal;
  }

  // The three are cleared together because neither profile nor edit may outlive the grant; text
  // not yet saved is lost. A request under way is not aborted, so the code awaiting it has to test
  // the time itself.
  function revoke(message: string, view: PrivateProfileViewState = 'locked') {
    setGrant(null);
    setProfile(null);
    setEdit(null);
    step({ type: 'GRANT_REVOKED' });
    setShown({ view, message });
  }

  // An effect event calls the latest `revoke` without being a dependency, so the timer is set anew
  // only when the grant changes.
  const end = useEffectEvent(() => revoke(EXPIRED));
  useEffect(() => {
    if (!grant) return;
    const timer = setTimeout(() => end(), grant.endsAt - Date.now());
    // A computer that slept wakes with a late timer.
    const onWake = () => isOver(grant) && end();
    // The event fires on hiding as well as on return; the test of the time keeps a valid grant
    // from ending early.
    document.addEventListener('visibilitychange', onWake);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', onWake);
    };
  }, [grant]);

  function show(read: PrivateProfile, message: string) {
    setProfile(read);
    setShown({ view: hasValues(read) ? 'unlocked' : 'empty', message });
    step({ type: 'PROFILE_LOADED', hasValues: hasValues(read) });
  }

  async function unlock(purpose: string) {
    const signal = begin();
    setAsking({ isOpen: true, isBusy: true, error: '' });
    setShown({ view: 'loading', message: '授权已提交，正在读取只读画像…' });
    try {
      const request = { purpose, confirmation: PROFILE_CONFIRMATION } as const;
      const { grantToken: token, expiresAt, allowedActions } = await unlockStudentProfile(student.id, request, signal);
      if (signal.aborted) return;
      // The earlier end counts: a grant dated ten minutes ahead ends after 300,000 ms, one dated
      // two minutes ahead after two.
      const endsAt = Math.min(Date.parse(expiresAt), Date.now() + LONGEST_GRANT_MS);
      const held = { token, expiresAt, allowedActions, endsAt };
      // Thrown so that the catch below clears the state and reports it in the dialog, as for a
      // refused request.
      if (isOver(held)) throw new Error('私密画像授权已过期，请重新确认。');
      // Stored before the profile is read, so its timer already runs during the reading.
      setGrant(held);
      const read = await getStudentPrivateProfile(student.id, token, signal);
      if (signal.aborted) return;
      // The reading may outlast the grant. The timer has then already cleared the page, and
      // without this test the late answer would put the profile back with no grant to end it.
      if (isOver(held)) {
        revoke(EXPIRED);
        setAsking({ isOpen: true, isBusy: false, error: '' });
        return;
      }
      show(read, '私密画像仅在本页内存中可见，授权到期后会自动清理。');
      setAsking({ isOpen: false, isBusy: false, error: '' });
    } catch (failure) {
      if (signal.aborted) return;
      const message = messageOf(failure, '暂时无法读取学生私密画像');
      const view = privateProfileFailureState(failure);
      // A conflict only changes the view; other failures also take back the grant that may have
      // been stored just above.
      if (view === 'conflict') setShown({ view, message });
      else revoke(message, view);
      setAsking({ isOpen: true, isBusy: false, error: message });
    }
  }

  async function save() {
    // Only an open edit under a grant that allows editing is sent; otherwise nothing happens.
    if (!profile || !grant || !edit || !mayEdit || editState !== 'editing') return;
    const change = changeOf(profile, edit);
    // Also runs when the change is in order, to remove the complaint of an earlier try.
    setEdit({ ...edit, error: typeof change === 'string' ? change : '' });
    if (typeof change === 'string') return;
    const signal = begin();
    step({ type: 'SAVE_STARTED' });
    setShown({ view: 'loading', message: '正在保存私密画像，并重新读取服务端数据…' });
    // Divides the requests below: a failure before it turns true means nothing was confirmed as
    // saved, a failure after it means only the new reading went wrong. `endSaving` words its
    // message accordingly.
    let isStored = false;
    try {
      await saveStudentPrivateProfile(student.id, grant.token, change, edit.idempotencyKey, signal);
      if (signal.aborted) return;
      isStored = true;
      step({ type: 'SAVE_SUCCEEDED' });
      // Brings the completeness and the update time up to date; not awaited, so the profile does
      // not wait for it.
      void rereadSummary();
      const read = await getStudentPrivateProfile(student.id, grant.token, signal);
      if (signal.aborted) return;
      // The change is stored by now, but what was read may no longer be shown.
      if (isOver(grant)) return revoke(EXPIRED);
      setEdit(null);
      show(read, '私密画像已保存，页面已刷新。');
      toastSuccess('保存成功');
    } catch (failure) {
      if (!signal.aborted) endSaving(failure, isStored, profile);
    }
  }

  function endSaving(failure: unknown, isStored: boolean, before: PrivateProfile) {
    const view = privateProfileFailureState(failure);
    const fallback =
      view === 'conflict'
        ? '画像版本发生变化，本次保存未覆盖服务端数据。请重新读取后再试。'
        : '暂时无法保存学生私密画像';
    const reason = messageOf(failure, fallback);
    const message = isStored ? `私密画像已保存，最新内容暂时无法读取。${reason}` : reason;
    // Only a plain error keeps the grant, the profile and the typed text, so the teacher can try
    // again with the same key. Every other kind takes them all away.
    if (view !== 'error') {
      revoke(message, view);
      // Must follow `revoke`: state updates apply in order, and the event sent there would
      // otherwise have the last word.
      if (view === 'conflict') setEditState('conflict');
      return;
    }
    step({ type: 'SAVE_FAILED' });
    // Saving had switched the view to loading, so the profile from before decides which view
    // returns.
    setShown({ view: hasValues(before) ? 'unlocked' : 'empty', message });
    setEdit((former) => former && { ...former, error: message });
  }

  return {
    ...(shown ?? beforeUnlocking(summaryLoad)),
    ...{ summary, grant, profile, edit, editState, asking, mayUnlock, mayEdit, unlock, save },
    openDialog: () => mayUnlock && setAsking({ isOpen: true, isBusy: false, error: '' }),
    closeDialog: () => setAsking({ isOpen: false, isBusy: false, error: '' }),
    sayInDialog: (error: string) => setAsking((former) => ({ ...former, error })),
    startEdit() {
      if (!profile) return;
      // The idempotency key is made here, once per edit; making it in `save` would turn a retry
      // into a second save.
      setEdit({
        draft: draftFromPrivateProfile(profile),
        observedAt: localDateTimeString(),
        reason: '维护学生基础画像',
        error: '',
        idempotencyKey: randomUuidV4(),
      });
      step({ type: 'START_EDIT' });
    },
    // Once the edit has been dropped, a late change finds null and leaves it so, rather than
    // starting a partial edit.
    changeEdit: (field: Partial<ObservationEdit>) => setEdit((former) => former && { ...former, ...field }),
    cancelEdit() {
      setEdit(null);
      // Whether the profile has values is passed along so that the state can go back to the
      // fitting one; without a profile, `revoke` has already moved it.
      if (profile) step({ type: 'CANCEL_EDIT', hasValues: hasValues(profile) });
    },
  };
}

export type PrivateProfileAccess = ReturnType<typeof usePrivateProfile>;
