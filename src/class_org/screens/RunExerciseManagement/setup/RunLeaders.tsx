/*
 * Lets the user pick one student for each leader role. The choices are read from and written to
 * the shared settings directly, with no local copy and no button for saving.
 */
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { type RunLeaderRole, runLeaderLabels, runLeaderRoles } from '../../../model/run-exercise/run-settings.ts';
import type { RunExercise } from '../use-run-exercise.ts';

export function RunLeaders({ run: { students, settings, changeSettings } }: { run: RunExercise }) {
  const choose = (role: RunLeaderRole, studentId: string) =>
    changeSettings(({ leaders }) => {
      // Drops the former holder of the role as well as any other role of the chosen student, so
      // each role has one holder and each student one role. If A holds the first role and B the
      // second, giving B the first leaves just B in the first, and the second is unset.
      const others = leaders.filter((leader) => leader.role !== role && leader.studentId !== studentId);
      return { leaders: studentId ? [...others, { studentId, role }] : others };
    });

  return (
    <Sheet>
      <SheetHead title="领操员 / 旗手 / 举牌手" />
      <SheetPart className="grid grid-cols-3 gap-3">
        {runLeaderRoles.map((role) => (
          <Field key={role} label={runLeaderLabels[role]}>
            <Select
              value={settings.leaders.find((leader) => leader.role === role)?.studentId ?? ''}
              onChange={(event) => choose(role, event.target.value)}
            >
              <option value="">未设置</option>
              {students.map(({ id, fullName }) => (
                <option key={id} value={id}>
                  {fullName}
                </option>
              ))}
            </Select>
          </Field>
        ))}
      </SheetPart>
    </Sheet>
  );
}
