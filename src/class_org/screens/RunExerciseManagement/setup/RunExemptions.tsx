/*
 * Keeps the list of students who are exempt for longer, and brings the roll of the chosen day into
 * line with it. The exemptions are stored in the settings, whereas marks belong to the day, so
 * adding and removing each touch both. The dialog only delivers the new entry; add decides how it
 * fits into the list.
 */
import { Plus, X } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import type { RunExemption } from '../../../model/run-exercise/run-settings.ts';
import type { RunExercise } from '../use-run-exercise.ts';
import { RunExemptionDialog } from './RunExemptionDialog.tsx';

export function RunExemptions({ run }: { run: RunExercise }) {
  const { students, settings, day, changeSettings } = run;
  // openings.add is the key of the dialog, so whenever it changes the dialog is mounted anew with
  // blank fields.
  const { open, openings, show, close } = useDialogs<'add'>();
  // An exemption can name a student who is not in the roster; it is still listed and can be
  // removed.
  const nameOf = (studentId: string) => students.find(({ id }) => id === studentId)?.fullName ?? '未知学生';

  // Holds one exemption for each student: a second one for the same student replaces the first and
  // moves to the end. The list relies on this, since it uses the student id as key.
  function add(exemption: RunExemption) {
    const { studentId } = exemption;
    changeSettings(({ exemptions }) => ({
      exemptions: [...exemptions.filter((one) => one.studentId !== studentId), exemption],
    }));
    // Turns a mark that is already there into EXEMPT; for a student without one the patch is
    // empty.
    day.change(({ attendance }) => (attendance[studentId] ? { attendance: { [studentId]: 'EXEMPT' } } : {}), false);
  }

  // The order matters: the marks as shown are written back first, while the exemption still
  // stands, and only then is it taken out of the settings.
  function remove(studentId: string) {
    day.change(({ attendance }) => ({ attendance }), false); // the roll of this day stays as it is
    changeSettings(({ exemptions }) => ({ exemptions: exemptions.filter((one) => one.studentId !== studentId) }));
  }

  return (
    <Sheet>
      <SheetHead title="长期免跑名单">
        <Button variant="secondary" onClick={() => show('add')}>
          <Plus />
          添加
        </Button>
      </SheetHead>
      <SheetPart className="py-2">
        {settings.exemptions.length === 0 ? (
          <p className="py-2 text-small">暂无免跑学生。点名时免跑学生默认标记为「免跑」。</p>
        ) : (
          <ul>
            {settings.exemptions.map(({ studentId, reason, until }) => (
              <li key={studentId} className="flex min-h-11 items-center gap-3">
                <span className="kit-name font-semibold text-ink">{nameOf(studentId)}</span>
                <span className="min-w-0 flex-1 text-small wrap-anywhere">
                  {reason} · {until ? `至 ${until}` : '长期'}
                </span>
                <IconButton
                  once
                  size="icon-sm"
                  label={`移除${nameOf(studentId)}的免跑`}
                  onClick={() => remove(studentId)}
                >
                  <X />
                </IconButton>
              </li>
            ))}
          </ul>
        )}
      </SheetPart>
      <RunExemptionDialog key={openings.add} students={students} open={open === 'add'} onClose={close} onAdd={add} />
    </Sheet>
  );
}
