/*
 * Lets a user record a student's honours and archive those already listed. A draft in local state
 * feeds the form, while the list below comes from the last profile read and so stays in view
 * during a new read. Adding and archiving share one useSaving, hence one busy flag and one
 * message. Both read the profile again after the server has accepted the change, which is how the
 * list gets its new content.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { archiveStudentHonor, createStudentHonor } from '../../../client/student-profile.ts';
import {
  HONOR_LEVELS,
  type HonorLevel,
  LONGEST_HONOR_DESCRIPTION,
  LONGEST_HONOR_ISSUER,
  LONGEST_HONOR_TITLE,
  type StudentHonor,
} from '../../../contract.ts';
import { formatProfileDate } from '../../../model/profile-texts.ts';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';
import { useLastProfile } from './use-last-profile.ts';

/**
 * The starting form, used again after each successful entry. The cast widens the level so that the
 * draft can later hold any other HonorLevel. An empty awardedOn means no date chosen yet, which
 * add refuses.
 */
const NEW_HONOUR = { title: '', level: 'CLASS' as HonorLevel, awardedOn: '', issuer: '', description: '' };

export function HonoursDialog({ open, onClose }: StudentDialogProps) {
  const { student, rereadProfile } = useStudentPage();
  const honours = useLastProfile()?.honors.data?.items ?? [];
  // Closing the dialog does not clear the draft: a half-filled form is still there on reopening,
  // as long as this component stays mounted.
  const [draft, setDraft] = useState(NEW_HONOUR);
  const { isSaving: isBusy, message, setMessage, save } = useSaving();
  // An honour whose answer was lost is not entered twice.
  const [keeper] = useState(() => createIdempotencyKeeper());
  // Merges into the former state rather than the one seen at render, so two changes in quick
  // succession do not overwrite each other.
  const change = (field: Partial<typeof NEW_HONOUR>) => setDraft((former) => ({ ...former, ...field }));

  function add() {
    const title = draft.title.trim();
    // The title is checked after trimming, so one made of spaces alone counts as missing. The
    // other fields are optional or have a default.
    if (!title || !draft.awardedOn) return setMessage('请填写荣誉名称和授予日期。');
    // Blank optional texts are sent as null, not as empty strings: an issuer of "  " becomes null.
    const honour = {
      ...{ title, level: draft.level, awardedOn: draft.awardedOn },
      issuer: draft.issuer.trim() || null,
      description: draft.description.trim() || null,
      reason: '记录学生荣誉',
    };
    return save(async () => {
      // The key is asked for with the serialised honour, built from trimmed values in a fixed
      // order of properties. Trying again with the same content therefore gives the same text,
      // even if a space was added at the end of the title.
      await createStudentHonor(student.id, honour, keeper.keyFor(JSON.stringify(honour)));
      // Reached only once the server has accepted the honour. When the request throws, the keeper
      // is left as it was for the next try.
      keeper.forget();
      // The form is emptied before the profile is read again. Should that read fail, the accepted
      // honour no longer stands in the form waiting to be submitted a second time.
      setDraft(NEW_HONOUR);
      await rereadProfile();
      toastSuccess('荣誉已保存');
    }, '荣誉保存失败');
  }

  const archive = ({ id, version }: StudentHonor) =>
    save(async () => {
      // The version is the one the listed honour was read with, so the server can tell whether the
      // entry has changed since.
      await archiveStudentHonor(student.id, id, { expectedVersion: version, reason: '归档学生荣誉' });
      await rereadProfile();
      toastSuccess('荣誉已归档');
    }, '荣誉归档失败');

  // Submitting is ignored while a save is running, because the form can also be submitted with the
  // Enter key and not just by its button. The archive buttons are disabled by the same flag, so
  // adding and archiving do not overlap.
  return (
    <Dialog
      open={open}
      onClose={() => {
        // The message is cleared on closing so that an old failure does not greet the user when
        // the dialog opens again.
        setMessage('');
        onClose();
      }}
      onSubmit={() => void (isBusy || add())}
      title="学生荣誉"
      description="记录真实授予信息；概览仅展示最近 3 项。"
    >
      <div className="grid grid-cols-2 gap-3">
        <Field label="荣誉名称" required className="col-span-2">
          <TextInput
            maxLength={LONGEST_HONOR_TITLE}
            value={draft.title}
            onChange={(event) => change({ title: event.target.value })}
          />
        </Field>
        <Field label="级别">
          <Select value={draft.level} onChange={(event) => change({ level: event.target.value as HonorLevel })}>
            {Object.entries(HONOR_LEVELS).map(([level, label]) => (
              <option key={level} value={level}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <Field label="授予日期" required>
          <DateInput value={draft.awardedOn} onChange={(awardedOn) => change({ awardedOn })} />
        </Field>
        <Field label="颁发方" className="col-span-2">
          <TextInput
            maxLength={LONGEST_HONOR_ISSUER}
            value={draft.issuer}
            onChange={(event) => change({ issuer: event.target.value })}
          />
        </Field>
        <Field label="说明" className="col-span-2">
          <LimitedTextarea
            quiet
            maxLength={LONGEST_HONOR_DESCRIPTION}
            value={draft.description}
            onValueChange={(description) => change({ description })}
          />
        </Field>
      </div>
      {message && (
        <p role="alert" className="mt-2 text-bad text-small">
          ⚠ {message}
        </p>
      )}
      <Button type="submit" className="mt-3" loading={isBusy} loadingText="正在保存…">
        添加荣誉
      </Button>
      {honours.length > 0 && (
        <ul aria-label="已记录的荣誉" className="mt-4 divide-y divide-line border-line border-t">
          {honours.map((honour) => (
            <li key={honour.id} className="flex items-center justify-between gap-3 py-2">
              <div className="min-w-0">
                <p className="text-ink">{honour.title}</p>
                <p className="text-ink-3 text-note">
                  {[formatProfileDate(honour.awardedOn), honour.issuer].filter(Boolean).join(' · ')}
                </p>
              </div>
              <Button once variant="secondary" size="sm" disabled={isBusy} onClick={() => void archive(honour)}>
                归档
              </Button>
            </li>
          ))}
        </ul>
      )}
    </Dialog>
  );
}
