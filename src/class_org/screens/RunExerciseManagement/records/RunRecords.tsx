/*
 * Lists the saved days, latest first, and opens one of them in a dialog. The list is derived from
 * the shared records on each render, so saving or deleting a day shows up without any copy to
 * update. Local state says only which day is viewed and whether its dialog is open.
 */
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { formatRunDate, runRecordFacts } from '../../../model/run-exercise/run-records.ts';
import type { RunExercise } from '../use-run-exercise.ts';
import { RunRecordDialog } from './RunRecordDialog.tsx';

export function RunRecords({ run }: { run: RunExercise }) {
  const { settings, records, deleteRecord } = run;
  // Null until a record is first viewed. The date is kept apart from isOpen so that the dialog
  // stays mounted with its title after closing, instead of vanishing together with the date.
  const [viewed, setViewed] = useState<{ date: string; isOpen: boolean } | null>(null);
  // Object.values makes a new array, so sorting it leaves the records untouched. The dates are
  // compared as text with the later one first: 2030-05-02 comes before 2030-05-01.
  const saved = Object.values(records)
    .filter((record) => record !== undefined)
    .sort((a, b) => b.date.localeCompare(a.date));
  const close = () => setViewed(viewed && { ...viewed, isOpen: false });

  return (
    <section aria-label="跑操记录">
      {saved.length === 0 ? (
        <StatusPanel
          title="暂无跑操记录"
          description="在「点名评分」保存后，记录会显示在这里。"
          className="max-md:mx-4"
        />
      ) : (
        <Sheet>
          <ul>
            {saved.map((record) => {
              // Also goes into the label of the delete button, so that the buttons of different
              // rows can be told apart by screen readers.
              const day = formatRunDate(record.date);
              return (
                <li
                  key={record.date}
                  className="flex min-h-14 items-center gap-3 border-line border-t px-5 py-2.5 first:border-t-0 max-md:px-4"
                >
                  <div className="min-w-0 flex-1">
                    <p className="font-semibold text-ink">{day}</p>
                    <p className="text-small">{runRecordFacts(record, settings).join(' · ')}</p>
                    {record.note && <p className="truncate text-ink-3 text-note">{record.note}</p>}
                  </div>
                  <Button variant="secondary" size="sm" onClick={() => setViewed({ date: record.date, isOpen: true })}>
                    查看
                  </Button>
                  <IconButton once size="icon-sm" label={`删除${day}的记录`} onClick={() => deleteRecord(record.date)}>
                    <Trash2 />
                  </IconButton>
                </li>
              );
            })}
          </ul>
        </Sheet>
      )}
      {viewed && (
        <RunRecordDialog
          run={run}
          date={viewed.date}
          open={viewed.isOpen}
          onClose={close}
          onDelete={() => {
            // Closing only sets isOpen to false, and viewed here is still the value of this
            // render, so its date is good for the deletion that follows.
            close();
            deleteRecord(viewed.date);
          }}
        />
      )}
    </section>
  );
}
