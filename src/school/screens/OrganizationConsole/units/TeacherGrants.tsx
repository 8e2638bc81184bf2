/*
 * Lists the teachers who hold a grant on one unit and lets grants be given, changed between
 * reading and managing, or revoked. Each action passes its check, request and texts to write from
 * useUnitRecords and clears fields only when that reports success. Teachers come from the console
 * bundle and grants from the unit's own records, matched by teacher profile id.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import {
  grantUnitAuthorization,
  listUnitAuthorizations,
  revokeUnitAuthorization,
  updateUnitAuthorization,
} from '../../../client/school-foundation.ts';
import {
  SHORTEST_REASON,
  UNIT_ACCESS_LABELS,
  type UnitAccess,
  type UnitAuthorization,
} from '../../../contract/units.ts';
import type { Console } from '../use-console.ts';
import { UnitPart } from './UnitPart.tsx';
import { useUnitRecords } from './use-unit-records.ts';

/**
 * The order here is the order of the choices on screen. The const assertion keeps the two values
 * as literals, so they fit UnitAccess where a plain string would not.
 */
const ACCESS_OPTIONS = (['READ', 'MANAGE'] as const).map((value) => ({ value, label: UNIT_ACCESS_LABELS[value] }));

/** Who may look after the unit. One reason serves the form and every row below it. */
export function TeacherGrants({ console, unitId }: { console: Console; unitId: string }) {
  const profiles = console.bundle?.profiles ?? [];
  const { rows, isLoading, isSaving, write } = useUnitRecords(
    console,
    ['unit-authorizations', unitId],
    listUnitAuthorizations,
    '组织单元授权读取失败，请稍后重试',
  );
  const [teacherProfileId, setTeacher] = useState('');
  // Starts at the lesser right, so managing has to be picked on purpose.
  const [access, setAccess] = useState<UnitAccess>('READ');
  const [typedReason, setReason] = useState('');
  // The trimmed copy is what gets checked and sent, while the field goes on showing the text as
  // typed.
  const reason = typedReason.trim();
  const hasNoReason = reason.length < SHORTEST_REASON;
  // A teacher with a grant isn't offered again; their right is changed in the row. If two of five
  // profiles hold grants, three are offered.
  const offered = profiles.filter(({ id }) => !rows.some((grant) => grant.teacherProfileId === id));

  // The refusal is false when both a teacher and a long enough reason are there, and otherwise the
  // text to show.
  async function grant() {
    const isGranted = await write({
      refusal: (!teacherProfileId || hasNoReason) && '请选择教师并填写至少 2 个字符的授权原因。',
      send: () => grantUnitAuthorization(unitId, { teacherProfileId, access, reason }),
      done: '组织单元权限已由上级角色明确授予。',
      failed: '组织单元授权失败，请稍后重试',
    });
    if (!isGranted) return;
    // The access chosen stays as it is, so the next teacher starts with the same right.
    setTeacher('');
    setReason('');
  }

  // The switch in a row shows record.access and not a local choice, so after a refusal or a
  // failure it still has the right on record.
  async function changeAccess(record: UnitAuthorization, next: UnitAccess) {
    const isChanged = await write({
      refusal: hasNoReason && '修改权限前请填写至少 2 个字符的变更原因。',
      send: () => updateUnitAuthorization(record, { access: next, reason }),
      done: '组织单元权限已更新。',
      failed: '组织单元权限更新失败，请稍后重试',
    });
    if (isChanged) setReason('');
  }

  // Needs the reason typed in the form above, even though the button sits in the row; after a
  // success it is cleared and the next change needs a new one.
  async function revoke(record: UnitAuthorization) {
    const isRevoked = await write({
      refusal: hasNoReason && '撤销权限前请填写至少 2 个字符的变更原因。',
      send: () => revokeUnitAuthorization(record, reason),
      done: '组织单元权限已撤销，历史授权记录仍保留。',
      failed: '组织单元权限撤销失败，请稍后重试',
    });
    if (isRevoked) setReason('');
  }

  // Tries the name on the grant, then the display name of the matching profile, then the bare
  // profile id, so a teacher missing from the bundle can still be told apart. The id is renamed
  // because the form's state already uses teacherProfileId.
  const teacherOf = ({ teacherName, teacherProfileId: profileId }: UnitAuthorization) =>
    teacherName || profiles.find(({ id }) => id === profileId)?.displayName || profileId;

  // The round badge takes the first character by spreading the name, which splits by code point;
  // indexing the string would cut a rare Han character outside the basic plane in half. Submitting
  // pauses while the grants load, as the offered teachers depend on them, and during a save the
  // switches in the rows are marked unavailable.
  return (
    <UnitPart
      title="教师授权"
      reason={typedReason}
      onReason={setReason}
      onSubmit={() => void grant()}
      columns={['教师', '权限']}
      empty={isLoading ? '读取中…' : '暂无教师授权。'}
      fields={
        <>
          <Field label="教师">
            <Select value={teacherProfileId} onChange={({ target }) => setTeacher(target.value)}>
              <option value="">选择教师</option>
              {offered.map(({ id, displayName }) => (
                <option key={id} value={id}>
                  {displayName}
                </option>
              ))}
            </Select>
          </Field>
          <div className="flex flex-col gap-1">
            <span className="text-small">权限</span>
            <Segmented options={ACCESS_OPTIONS} value={access} onChange={setAccess} ariaLabel="权限" />
          </div>
        </>
      }
      submit={
        <Button type="submit" paused={isSaving || isLoading}>
          授予
        </Button>
      }
    >
      {rows.map((record) => (
        <tr key={record.id}>
          <th scope="row">
            <span
              aria-hidden="true"
              className="mr-2.5 inline-grid size-7 place-items-center rounded-full bg-primary-soft text-primary text-small"
            >
              {[...teacherOf(record)][0]}
            </span>
            {teacherOf(record)}
          </th>
          <td>
            <Segmented
              size="sm"
              ariaLabel={`${teacherOf(record)}的权限`}
              options={ACCESS_OPTIONS.map((option) => ({
                ...option,
                unavailable: isSaving ? '正在保存' : undefined,
              }))}
              value={record.access}
              onChange={(next) => void changeAccess(record, next)}
            />
          </td>
          <td className="text-right!">
            <ConfirmButton
              variant="ghost"
              size="sm"
              className="-mr-2.5"
              paused={isSaving}
              confirmText="确认撤销权限？"
              onConfirm={() => void revoke(record)}
            >
              撤销
            </ConfirmButton>
          </td>
        </tr>
      ))}
    </UnitPart>
  );
}
