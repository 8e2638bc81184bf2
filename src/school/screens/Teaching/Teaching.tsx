import { useState } from 'react';
import { Segmented } from '#core/kit/Segmented.tsx';
import { useSchoolFoundation } from '../../parts/use-school-foundation.ts';
import { TeachingAssignmentsPage } from './assignments/TeachingAssignmentsPage.tsx';
import { ClassCollaborationPanel } from './collaboration/ClassCollaborationPanel.tsx';

const VIEWS = [
  { value: 'collaboration', label: '协作成员' },
  { value: 'assignments', label: '教学关系' },
] as const;

/** Who works in a class, by invitation of whoever is in charge, and by what the school has arranged. */
export default function Teaching() {
  const [view, setView] = useState<(typeof VIEWS)[number]['value']>('collaboration');
  const foundation = useSchoolFoundation();
  const viewSwitch = <Segmented options={VIEWS} value={view} onChange={setView} ariaLabel="教学组织页面切换" />;
  return view === 'collaboration' ? (
    <ClassCollaborationPanel viewSwitch={viewSwitch} foundation={foundation} />
  ) : (
    <TeachingAssignmentsPage viewSwitch={viewSwitch} foundation={foundation} />
  );
}
