/*
 * Holds the state behind the units: which one is chosen, which kinds are unfolded, and the draft
 * being edited. `open` fills the draft, `change` merges into it, and `save` checks it and then
 * creates or updates, depending on whether `open` was given a unit. Saving and archiving share
 * `write`, which sends, clears the draft, reloads and then reports.
 */
import { useState } from 'react';
import { useSaving } from '#core/request/use-saving.ts';
import {
  archiveOrganizationUnit,
  createOrganizationUnit,
  updateOrganizationUnit,
} from '../../../client/school-foundation.ts';
import { type OrganizationUnit, type OrganizationUnitDraft, SHORTEST_REASON } from '../../../contract/units.ts';
import type { Console } from '../use-console.ts';

export type UnitEditing = ReturnType<typeof useUnitEditor>;

const newUnit: OrganizationUnitDraft = {
  kind: 'DEPARTMENT',
  code: '',
  name: '',
  managerTeacherProfileId: null,
  reason: '建立组织单元',
};

/** The unit that is looked at, and the card in which one is made or changed. */
export function useUnitEditor({ bundle, reload, say }: Pick<Console, 'bundle' | 'reload' | 'say'>) {
  // `count` rises with each choice: picking unit A twice gives A with 1, then A with 2, so the id
  // stays while `choiceKey` changes.
  const [choice, setChoice] = useState<{ id: string | null; count: number }>({ id: null, count: 0 });
  const [openKinds, setOpenKinds] = useState<readonly string[]>([]);
  const [draft, setDraft] = useState<OrganizationUnitDraft | null>(null);
  const [edited, setEdited] = useState<OrganizationUnit | null>(null);
  const { isSaving, save: attempt } = useSaving({ say });

  function open(unit: OrganizationUnit | null) {
    setEdited(unit);
    if (!unit) return setDraft(newUnit);
    const { kind, code, name, managerTeacherProfileId } = unit;
    setDraft({ kind, code, name, managerTeacherProfileId, reason: '更新组织单元资料' });
  }

  const write = (send: () => Promise<void>, done: string, failed: string) =>
    attempt(async () => {
      // Has to succeed before the draft is cleared; if it throws, the card stays open with what
      // was typed.
      await send();
      setDraft(null);
      // `reload` empties the message line before reading, so `done` has to come after it. When it
      // returns false, the message of the failed read is left standing.
      if (await reload()) say(done);
    }, failed);

  async function save() {
    if (!draft) return;
    // Measured after trimming, so a code of three spaces is refused before any request goes out.
    if (!draft.code.trim() || !draft.name.trim() || draft.reason.trim().length < SHORTEST_REASON) {
      return say('请完整填写组织单元名称、代码和变更原因。');
    }
    await write(
      async () => {
        await (edited ? updateOrganizationUnit(edited, draft) : createOrganizationUnit(draft));
        // Among its like, where she sees it.
        setOpenKinds((before) => [...new Set([...before, draft.kind])]);
      },
      edited ? '组织单元已更新。' : '组织单元已创建。',
      '组织单元保存失败，请稍后重试',
    );
  }

  return {
    /** As it was read last, so that a change never meets its own older version. */
    chosen: bundle?.organizationUnits.find(({ id }) => id === choice.id) ?? null,
    /** Of the choice: the same unit, chosen once more, is read anew. */
    choiceKey: choice.count,
    choose: (unit: OrganizationUnit | null) => setChoice(({ count }) => ({ id: unit?.id ?? null, count: count + 1 })),
    openKinds,
    toggleKind: (kind: string) =>
      setOpenKinds((before) => (before.includes(kind) ? before.filter((open) => open !== kind) : [...before, kind])),
    draft,
    isEditing: edited !== null,
    open,
    // With no draft, `&&` hands null straight back, so a late change can't reopen a closed card.
    change: (part: Partial<OrganizationUnitDraft>) => setDraft((before) => before && { ...before, ...part }),
    close: () => setDraft(null),
    save,
    archive: (unit: OrganizationUnit) =>
      write(
        () => archiveOrganizationUnit(unit, '组织管理员在组织结构页归档'),
        '组织单元已归档，历史记录仍保留。',
        '组织单元归档失败，请稍后重试',
      ),
    isSaving,
  };
}
