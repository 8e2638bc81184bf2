/*
 * Keeps the view, the last student read and the class selected on arrival above the keyed
 * `StudentFile`, which is mounted anew for each id in the route.
 */
import { useState } from 'react';
import { useParams } from 'react-router';
import { getSelectedClassId } from '#core/request/request-context.ts';
import type { StudentRecord } from '#roster/contract.ts';
import { START_VIEW } from './page-view.ts';
import { StudentFailure } from './StudentFailure.tsx';
import { StudentFile } from './StudentFile.tsx';

/** All about one student. What stays when the address names another is kept here, everything else begins anew. */
export default function StudentDetail() {
  const { id } = useParams();
  const [view, setView] = useState(START_VIEW);
  const [lastStudent, setLastStudent] = useState<StudentRecord>();
  // The initialiser runs once, at mount. `StudentFile` changes the selected class later, and this
  // value must not follow it.
  const [cameFromId] = useState(getSelectedClassId);
  if (!id) return <StudentFailure message="学生标识缺失。" />;
  return (
    <StudentFile
      key={id}
      studentId={id}
      lastStudent={lastStudent}
      onStudent={setLastStudent}
      cameFromId={cameFromId}
      view={view}
      onView={(change) => setView((former) => ({ ...former, ...change }))}
    />
  );
}
