/*
 * Holds the two forms by which a pet gets its name or species: the free first one and the one that
 * spends a card. Each keeps its draft in its own state and puts its fields into a common frame,
 * which decides when submitting is allowed. On submit the write is handed to page.runLockedWrite
 * and the form is closed at once, without waiting for the result.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { createPetProfile, submitPetRequest } from '../../../client/class-pets.ts';
import type { PetEntitlement } from '../../../contract/class-pets.ts';
import { LONGEST_PET_NAME } from '../../../contract/class-pets.ts';
import { defaultPetSpecies } from '../../../model/pet-growth.ts';
import { PetSpeciesCatalog } from '../../../model/pet-species.ts';
import type { GrowthPage } from '../use-growth-page.ts';

interface PetFormProps {
  page: GrowthPage;
  /** Called before the answer: a failure is told by the page. */
  onClose: () => void;
}

/** The first name and species, for nothing. */
export function FirstPetForm({ page, studentId, onClose }: PetFormProps & { studentId: string }) {
  // Just the starting choice, derived from the student's id; from then on the state follows the
  // select.
  const [species, setSpecies] = useState<string>(defaultPetSpecies(studentId).key);
  const [nickname, setNickname] = useState('');

  function create() {
    // The nickname is optional here: "  Bo " is sent as "Bo", and a field of nothing but spaces as
    // null instead of an empty name.
    void page.runLockedWrite(() => createPetProfile(page.classId, studentId, species, nickname.trim() || null), {
      failure: '宠物初始化失败，请稍后重试',
    });
    onClose();
  }

  return (
    <PetForm page={page} submitText="确认初始化" onSubmit={create} onClose={onClose}>
      <SpeciesSelect label="选择宠物种类" value={species} onChange={setSpecies} />
      <Nickname placeholder={`昵称（可选，${LONGEST_PET_NAME} 字以内）`} value={nickname} onChange={setNickname} />
    </PetForm>
  );
}

/** What the student wishes from a card; the teacher writes it down, and it waits for a review. */
export function PetCardForm({ page, card, onClose }: PetFormProps & { card: PetEntitlement }) {
  const [species, setSpecies] = useState<string>(PetSpeciesCatalog[0].key);
  const [nickname, setNickname] = useState('');
  // Decides both which field is shown and which value is sent. Any type other than PET_RENAME is
  // treated as a change of species.
  const isRename = card.entitlementType === 'PET_RENAME';

  function submit() {
    // One of the two values is null, so a request asks for a name or a species, not both. A rename
    // to " Bo " sends "Bo" and null, although the species state still holds its first entry.
    const [newName, newSpecies] = isRename ? [nickname.trim(), null] : [null, species];
    void page.runLockedWrite(() => submitPetRequest(page.classId, card.studentId, card.id, newName, newSpecies), {
      failure: '提名提交失败，请稍后重试',
    });
    onClose();
  }

  return (
    <PetForm
      page={page}
      submitText="提交提名"
      isIncomplete={isRename && nickname.trim() === ''}
      onSubmit={submit}
      onClose={onClose}
    >
      {isRename ? (
        <Nickname
          placeholder={`学生提名的新昵称（${LONGEST_PET_NAME} 字以内）`}
          value={nickname}
          onChange={setNickname}
        />
      ) : (
        <SpeciesSelect label="学生提名的新种类" value={species} onChange={setSpecies} />
      )}
    </PetForm>
  );
}

function PetForm({
  page,
  submitText,
  isIncomplete = false,
  onSubmit,
  onClose,
  children,
}: PetFormProps & { submitText: string; isIncomplete?: boolean; onSubmit: () => void; children: ReactNode }) {
  // Cancelling is blocked only while the page is busy, so a form can still be closed when the page
  // has a problem or the draft is incomplete.
  const cannotSubmit = page.isBusy || Boolean(page.problem) || isIncomplete;
  return (
    <form
      className="flex flex-col gap-2 border-line border-t pt-3"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        // Checks the lock once more in the handler, so that the rule does not hang on the look of
        // the button alone.
        if (!cannotSubmit) onSubmit();
      }}
    >
      {children}
      <div className="flex justify-end gap-2">
        <Button variant="ghost" size="sm" disabled={page.isBusy} onClick={onClose}>
          取消
        </Button>
        <Button type="submit" size="sm" disabled={cannotSubmit}>
          {submitText}
        </Button>
      </div>
    </form>
  );
}

interface ChoiceProps {
  value: string;
  onChange: (value: string) => void;
}

/**
 * The value kept and sent is the key of the species; the name is for reading only.
 */
const SpeciesSelect = ({ label, value, onChange }: ChoiceProps & { label: string }) => (
  <Select autoFocus aria-label={label} value={value} onChange={(event) => onChange(event.target.value)}>
    {PetSpeciesCatalog.map(({ key, name }) => (
      <option key={key} value={key}>
        {name}
      </option>
    ))}
  </Select>
);

/**
 * There is no visible label, so the placeholder also serves as the accessible name and must make
 * sense by itself.
 */
const Nickname = ({ placeholder, value, onChange }: ChoiceProps & { placeholder: string }) => (
  <TextInput
    aria-label={placeholder}
    placeholder={placeholder}
    maxLength={LONGEST_PET_NAME}
    value={value}
    onChange={(event) => onChange(event.target.value)}
  />
);
