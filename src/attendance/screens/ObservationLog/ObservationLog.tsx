/*
 * Lets the user pick a class and hands it, with the owner of the notes and the chosen day, to
 * ClassObservations. The day is kept here, above the keyed child, so it outlives a change of class
 * or owner, while the child's own state starts anew. Without a current class a status line tells
 * whether the list failed, is being read or is empty.
 */
import { useState } from 'react';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { messageOf } from '#core/request/errors.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { nameWithCode, PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { ClassObservations } from './ClassObservations.tsx';

export default function ObservationLog() {
  const { session } = useSession();
  const { load, classes, currentClass, openClass } = usePageClass();
  // Without a session the notes belong to "local". The owner is part of the key, so none of the
  // child's state is carried from one owner to the next.
  const owner = session ? sessionOwnerId(session) : 'local';
  const [chosenDate, chooseDate] = useState<string>();
  return (
    <PageShell
      header={
        <PageHeader
          kicker="班级"
          title="观察日志"
          description="记录班级中的重要时刻与后续观察。"
          actions={
            <PageClassSelect classes={classes} current={currentClass} nameOf={nameWithCode} onChange={openClass} />
          }
        />
      }
    >
      {currentClass ? (
        <ClassObservations
          key={`${owner} ${currentClass.id}`}
          owner={owner}
          classId={currentClass.id}
          chosenDate={chosenDate}
          onDateChange={chooseDate}
        />
      ) : (
        <Sheet>
          <SheetPart role={load.isError ? 'alert' : 'status'} className="border-t-0">
            {load.isError
              ? messageOf(load.error, '暂时无法读取班级列表')
              : load.isPending
                ? '正在读取班级…'
                : '当前没有可记录的班级。'}
          </SheetPart>
        </Sheet>
      )}
    </PageShell>
  );
}
