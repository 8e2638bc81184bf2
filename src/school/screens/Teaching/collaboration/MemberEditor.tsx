/*
 * Edits one member's duty, subject, school year, term and dates in a local draft. Every field
 * hands a small patch to `change`, and `changeMemberDraft` makes the next draft from it, so rules
 * between fields belong there and not in the inputs. Saving checks the draft first, turns it into
 * a patch for the server and runs it through the shared `write`, which reports the result and
 * reads the class again.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { localDateString } from '#core/kit/calendar-days.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { updateCollaborationMember } from '../../../client/teacher-collaboration.ts';
import type { CollaborationDuty, CollaborationMember } from '../../../contract/collaboration.ts';
import type { SchoolCatalog } from '../../../contract.ts';
import {
  changeMemberDraft,
  dutyLabels,
  type MemberDraft,
  memberDraft,
  memberDraftError,
  memberPatchOf,
} from '../../../model/collaboration.ts';
import type { Collaboration } from './use-collaboration.ts';

/** What a colleague does in the class, and from when to when. It keeps to the class in which it was opened. */
export function MemberEditor({
  classId,
  member,
  catalog,
  collaboration: { isSaving, isReading, refuse, write },
  onClose,
}: {
  classId: string;
  member: CollaborationMember;
  catalog: SchoolCatalog | undefined;
  collaboration: Collaboration;
  onClose: () => void;
}) {
  // The function runs only when the editor mounts. A later read of the class may bring a new
  // `member`, but it won't overwrite what has been typed; showing another member's values takes a
  // fresh mount, for example by key.
  const [draft, setDraft] = useState(() => memberDraft(member, catalog, localDateString()));
  const change = (patch: Partial<MemberDraft>) => setDraft(changeMemberDraft(draft, patch));
  // Stays an empty list until the catalog is there, so the length test on the duty options holds
  // in both cases.
  const subjects = catalog?.subjects ?? [];
  // With no year chosen all terms are offered. Once one is, only its own remain: for terms of
  // years A, A and B, choosing B leaves one. Without a catalog this is undefined, which
  // `CatalogField` accepts.
  const terms = catalog?.terms.filter((term) => !draft.academicYearId || term.academicYearId === draft.academicYearId);

  function save() {
    const error = memberDraftError(draft);
    // Stops before any request; the reason appears in the page's line and the editor keeps the
    // draft.
    if (error) return refuse(error);
    const steps = async () => {
      // The patch comes from the draft, while the whole `member` goes along as the one it was
      // opened for.
      await updateCollaborationMember(classId, member, memberPatchOf(draft));
      // Reached only when the update has worked. If it throws, this line is skipped and the editor
      // stays open with the draft, ready for another try.
      onClose();
    };
    void write(steps, { done: '协作职责已更新。', failed: '协作职责更新失败，请稍后重试' });
  }

  return (
    <Sheet>
      <SheetHead kicker="成员设置" title={`调整 ${member.displayName} 的协作职责`}>
        <Button variant="ghost" onClick={onClose}>
          取消
        </Button>
      </SheetHead>
      <form
        className="grid gap-3 px-5 pb-4 max-md:px-4 sm:grid-cols-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew, losing
          // the draft.
          event.preventDefault();
          save();
        }}
      >
        <Field label="职责">
          <Select
            autoFocus
            value={draft.duty}
            onChange={(event) => change({ duty: event.target.value as CollaborationDuty })}
          >
            {Object.entries(dutyLabels).map(([duty, label]) => {
              // The subject duty needs a subject to choose, so it can't be picked while there are
              // none. The other duties stay open.
              const isMissing = duty === 'SUBJECT' && subjects.length === 0;
              return (
                <option key={duty} value={duty} disabled={isMissing}>
                  {label}
                  {isMissing && '（暂无可选学科）'}
                </option>
              );
            })}
          </Select>
        </Field>
        {draft.duty === 'SUBJECT' && (
          <CatalogField
            label="学科"
            none="请选择学科"
            entries={subjects}
            value={draft.subjectId}
            onChange={(subjectId) => change({ subjectId })}
          />
        )}
        <CatalogField
          label="学年"
          none="不限定学年"
          entries={catalog?.academicYears}
          value={draft.academicYearId}
          onChange={(academicYearId) => change({ academicYearId })}
        />
        <CatalogField
          label="学期"
          none="不限定学期"
          entries={terms}
          value={draft.termId}
          onChange={(termId) => change({ termId })}
        />
        <Field label="开始日期">
          <DateInput value={draft.validFrom} onChange={(validFrom) => change({ validFrom })} />
        </Field>
        <Field label="结束日期（可选）">
          <DateInput clearable value={draft.validUntil} onChange={(validUntil) => change({ validUntil })} />
        </Field>
        <div className="flex flex-wrap items-center justify-between gap-3 sm:col-span-2">
          <p className="text-ink-3 text-note">可选填写学科、学年、学期和有效期，保存后立即同步班级权限。</p>
          <Button type="submit" paused={isReading} loading={isSaving} loadingText="保存中…" className="max-md:w-full">
            保存调整
          </Button>
        </div>
      </form>
    </Sheet>
  );
}

/**
 * A choice from catalog entries that may also be left open. The empty string stands for no choice,
 * both in the draft and as the first option's value. While the catalog is missing `entries` falls
 * back to an empty list, so just that first option is offered.
 */
function CatalogField({
  label,
  none,
  entries = [],
  value,
  onChange,
}: {
  label: string;
  none: string;
  entries: { id: string; name: string }[] | undefined;
  value: string;
  onChange: (id: string) => void;
}) {
  return (
    <Field label={label}>
      <Select value={value} onChange={(event) => onChange(event.target.value)}>
        <option value="">{none}</option>
        {entries.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
}
