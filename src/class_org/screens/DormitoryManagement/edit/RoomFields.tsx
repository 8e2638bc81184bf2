/*
 * Two controlled inputs for editing a room, one for the bed level and one for the room kind.
 * Neither keeps a value of its own: the caller passes it in and gets the new one through
 * `onChange`.
 */
import { useId } from 'react';
import { Radio } from '#core/kit/Checkbox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { BED_LEVEL_LABELS } from '../../../model/dormitory/beds.ts';
import {
  type DormitoryBedLevel,
  type DormitoryRoomKind,
  normalizeBedLevel,
} from '../../../model/dormitory/dormitory-settings.ts';

export const LONGEST_ROOM_NUMBER = 40;

const BED_LEVELS: readonly DormitoryBedLevel[] = [1, 2, 3];
const KINDS: readonly DormitoryRoomKind[] = ['ORDINARY', 'LUNCH'];

export function BedLevelSelect({
  value,
  noteOf,
  disabled,
  onChange,
}: {
  value: DormitoryBedLevel;
  noteOf?: (bedLevel: DormitoryBedLevel) => string;
  disabled: boolean;
  onChange: (bedLevel: DormitoryBedLevel) => void;
}) {
  // A select hands back text, so "2" goes through `normalizeBedLevel` before the caller sees it as
  // a level. A note from `noteOf` is put straight after the label, inside the same option.
  return (
    <Select disabled={disabled} value={value} onChange={(event) => onChange(normalizeBedLevel(event.target.value))}>
      {BED_LEVELS.map((level) => (
        <option key={level} value={level}>
          {BED_LEVEL_LABELS[level]}
          {noteOf?.(level)}
        </option>
      ))}
    </Select>
  );
}

export function RoomKindChoice({
  value,
  labels,
  disabled,
  onChange,
}: {
  value: DormitoryRoomKind;
  labels: Record<DormitoryRoomKind, string>;
  disabled: boolean;
  onChange: (kind: DormitoryRoomKind) => void;
}) {
  // Radios sharing a name form one group, so each mounted choice needs its own.
  const name = useId();
  return (
    <fieldset className="flex flex-col gap-1.5">
      <legend className="mb-1 text-small">宿舍类型</legend>
      {KINDS.map((kind) => (
        <Radio key={kind} name={name} disabled={disabled} checked={value === kind} onChange={() => onChange(kind)}>
          {labels[kind]}
        </Radio>
      ))}
    </fieldset>
  );
}
