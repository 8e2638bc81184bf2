/*
 * Lists the classes linked to one unit and lets them be added or taken out, each time with a
 * reason. Rows and saving come from useUnitRecords; both actions go through its write, which
 * receives the refusal, the request and the texts for either outcome. The form and the rows share
 * one reason field, which is emptied after a successful change.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { detachUnitClassLink, linkClassToUnit, listUnitClassLinks } from '../../../client/school-foundation.ts';
import { SHORTEST_REASON, type UnitClassLink } from '../../../contract/units.ts';
import type { Console } from '../use-console.ts';
import { UnitPart } from './UnitPart.tsx';
import { useUnitRecords } from './use-unit-records.ts';

/** The classes that belong to the unit: whoever may look after it reaches them. */
export function ClassScope({ console, unitId }: { console: Console; unitId: string }) {
  // The key contains the unit id, so the records of one unit are told apart from those of another.
  const { rows, isLoading, isSaving, write } = useUnitRecords(
    console,
    ['unit-classes', unitId],
    listUnitClassLinks,
    '组织单元班级范围读取失败，请稍后重试',
  );
  const [classId, setClass] = useState('');
  const [typedReason, setReason] = useState('');
  // Only the checked and sent copy is trimmed; the field keeps the raw text, or a space typed
  // between two words would vanish at once.
  const reason = typedReason.trim();
  // Counted after trimming, so a single letter between spaces has length 1. The refusal texts
  // below spell the minimum out as 2 and have to change along with the constant.
  const hasNoReason = reason.length < SHORTEST_REASON;
  // Leaves out classes that are already linked, comparing class ids and not link ids: with A, B
  // and C on record and B linked, A and C are offered.
  const offered = (console.bundle?.classes ?? []).filter(({ id }) => !rows.some((link) => link.classId === id));

  async function add() {
    const isAdded = await write({
      refusal: (!classId || hasNoReason) && '请选择班级并填写至少 2 个字符的挂接原因。',
      // Wrapped in a function, so that preparing the call doesn't already send it.
      send: () => linkClassToUnit(unitId, { classId, reason }),
      done: '班级已纳入组织单元范围，授权教师将按只读或管理权限访问。',
      failed: '班级范围保存失败，请稍后重试',
    });
    // After a refusal or a failure the choice and the reason stay, ready for another try.
    if (!isAdded) return;
    setClass('');
    setReason('');
  }

  async function detach(link: UnitClassLink) {
    const isDetached = await write({
      refusal: hasNoReason && '移出班级前请填写至少 2 个字符的变更原因。',
      send: () => detachUnitClassLink(link, reason),
      done: '班级已移出组织单元范围，历史挂接记录仍保留。',
      failed: '班级移出失败，请稍后重试',
    });
    // The class picked in the form is left alone, as it has nothing to do with the row taken out.
    if (isDetached) setReason('');
  }

  return (
    <UnitPart
      title={
        <>
          班级范围<span className="ml-2.5 font-normal text-note">管理权限可执行成绩与任务写入</span>
        </>
      }
      reason={typedReason}
      onReason={setReason}
      onSubmit={() => void add()}
      columns={['班级', '代码']}
      empty={isLoading ? '读取中…' : '尚未挂接班级。'}
      fields={
        <Field label="班级">
          <Select value={classId} onChange={({ target }) => setClass(target.value)}>
            <option value="">选择班级</option>
            {offered.map(({ id, name, code }) => (
              <option key={id} value={id}>
                {code ? `${name} · ${code}` : name}
              </option>
            ))}
          </Select>
        </Field>
      }
      submit={
        <Button type="submit" variant="secondary" paused={isSaving || isLoading}>
          纳入
        </Button>
      }
    >
      {rows.map((link) => (
        <tr key={link.id}>
          <th scope="row">{link.className}</th>
          <td>{link.classCode || '—'}</td>
          <td className="text-right!">
            <ConfirmButton
              variant="ghost"
              size="sm"
              className="-mr-2.5"
              paused={isSaving}
              confirmText="确认移出班级？"
              onConfirm={() => void detach(link)}
            >
              移出
            </ConfirmButton>
          </td>
        </tr>
      ))}
    </UnitPart>
  );
}
