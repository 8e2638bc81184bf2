import { useState } from 'react';
import { useClasses } from '#core/classes/use-classes.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { messageOf } from '#core/request/errors.ts';
import { getSelectedClassId, pickClassContext, setSelectedClassId } from '#core/request/request-context.ts';

export interface PublishingClass {
  classes: readonly ClassRecord[];
  isLoading: boolean;
  /** Why there is none to choose. */
  failure: string;
  /** Empty for none. */
  classId: string;
  choose(classId: string): void;
}

/** The class whose displays a panel writes to: at first the one that the teacher works in. */
export function usePublishingClass(): PublishingClass {
  const load = useClasses();
  const [chosen, setChosen] = useState<string | null>(null);
  const classes = load.data ?? [];
  const first = pickClassContext(
    classes.map(({ id }) => id),
    null,
    getSelectedClassId(),
  );
  return {
    classes,
    isLoading: load.isPending,
    failure: load.error ? messageOf(load.error, '暂时无法读取班级列表。') : '',
    classId: chosen ?? first ?? '',
    choose(classId) {
      setChosen(classId);
      setSelectedClassId(classId || null);
    },
  };
}
