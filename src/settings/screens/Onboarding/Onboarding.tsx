import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { useClasses } from '#core/classes/use-classes.ts';
import { Loaded } from '#core/request/load.tsx';
import { FirstClass } from './FirstClass.tsx';

/** Where a teacher without a class begins. An address that names a class goes on with its roster. */
export default function Onboarding() {
  const [query] = useSearchParams();
  // Read once: the wizard itself writes the address later, so that a reload goes on from there.
  const [classId] = useState(query.get('step') === 'roster' ? query.get('classId') : null);
  return classId ? <StartedClass classId={classId} /> : <FirstClass />;
}

function StartedClass({ classId }: { classId: string }) {
  const load = useClasses(classId);
  return (
    <Loaded load={load} name="班级" isEmpty={() => false}>
      {(classes) => <FirstClass started={classes.find(({ id }) => id === classId)} />}
    </Loaded>
  );
}
