/*
 * Shows one saved day in full: the summary, each student's mark, the scores and the note. The
 * record is looked up by date in the shared records, while the names and score items come from the
 * present roster and settings. Closing and deleting are left to the parent.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { formatRunDate, runRecordFacts, runRollLabels } from '../../../model/run-exercise/run-records.ts';
import type { RunExercise } from '../use-run-exercise.ts';

export function RunRecordDialog({
  run: { students, settings, records },
  date,
  open,
  onClose,
  onDelete,
}: {
  run: RunExercise;
  date: string;
  open: boolean;
  onClose: () => void;
  onDelete: () => void;
}) {
  // May be undefined, for instance once the record has been deleted while the dialog is still
  // mounted; the body is then left out and only the title and buttons remain.
  const record = records[date];
  return (
    <Dialog
      open={open}
      onClose={onClose}
      title={`${formatRunDate(date)} 跑操记录`}
      description="点名与评分详情（保存在本机）。"
      footer={
        <>
          <Button variant="danger" onClick={onDelete}>
            删除记录
          </Button>
          <Button variant="secondary" onClick={onClose}>
            关闭
          </Button>
        </>
      }
    >
      {record && (
        <div className="flex flex-col gap-4">
          <p className="text-ink">{runRecordFacts(record, settings).join(' · ')}</p>
          <ul className="grid grid-cols-3 gap-x-8 gap-y-1 text-small max-md:grid-cols-2">
            {students.map(({ id, fullName }) => {
              // A student without an entry counts as PRESENT, as in the roll. The list runs over
              // the present roster, so an entry of somebody no longer in it is not shown.
              const mark = record.attendance[id] ?? 'PRESENT';
              return (
                <li key={id} className="flex justify-between gap-2">
                  <span className="kit-name text-ink">{fullName}</span>
                  <span className={mark === 'PRESENT' ? 'text-ink-3' : 'font-semibold text-warn'}>
                    {runRollLabels[mark]}
                  </span>
                </li>
              );
            })}
          </ul>
          <Facts>
            {settings.scoreItems.map(({ key, label }) => (
              <Fact key={key} label={label}>
                {record.scores[key] ?? 0}
              </Fact>
            ))}
          </Facts>
          {record.note && <p className="whitespace-pre-line text-small wrap-anywhere">{record.note}</p>}
        </div>
      )}
    </Dialog>
  );
}
