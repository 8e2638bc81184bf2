/*
 * Gathers the classes a rule template can be applied to, each with its students and a room layout.
 * The class list and the students come through one cached query; layouts are added afterwards from
 * the draft or from this browser's rule memory. Until the query has data, the present class is the
 * only target.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { readClasses } from '#core/classes/use-classes.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { fewAtOnce } from '#core/few-at-once.ts';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { readSeatingRuleMemory } from '../../../client/rule-memory.ts';
import { loadSeatingClassData } from '../../../client/seating-data.ts';
import { type TemplateTargetClass, templateTargetOf } from '../../../model/rule-templates.ts';
import { defaultClassroomLayout } from '../../../model/seat-layout.ts';
import type { SeatingStudent } from '../../../model/solver-records.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const CLASSES_AT_ONCE = 4;
/**
 * Ten minutes, or 600,000 ms, both for counting as fresh and for staying in the cache unused.
 */
const KEPT_MS = 10 * 60_000;

interface OtherClass {
  record: ClassRecord;
  students: SeatingStudent[];
}

/** Those whose students can be read. */
async function readTargets(signal: AbortSignal): Promise<OtherClass[]> {
  const inTurn = fewAtOnce(CLASSES_AT_ONCE);
  const classes = (await readClasses(signal)).map((record) =>
    inTurn(async () => {
      // A class that fails to load becomes an empty list, which flat() removes below. So one
      // failure costs one class, not the whole reading, and the others keep their order.
      const data = await loadSeatingClassData(record.id, signal).catch(() => null);
      return data?.kind === 'ready' ? [{ record, students: data.students }] : [];
    }),
  );
  return (await Promise.all(classes)).flat();
}

/** The classes that a template can be applied to. They are read with the first part that asks, which is a matter of many requests. */
export function useTemplateTargets(): { targets: TemplateTargetClass[]; isLoading: boolean } {
  const { currentClass, draft } = useSeatingWorkbench();
  const accountId = useSelectedAccountId();
  // The account is part of the key, so classes read for one account are not shown for another.
  const load = useQuery({
    queryKey: ['seating', 'classes', accountId],
    queryFn: ({ signal }) => readTargets(signal),
    staleTime: KEPT_MS,
    gcTime: KEPT_MS,
  });
  const { mode, input } = draft;
  const targets = useMemo(() => {
    const present = templateTargetOf(currentClass, input.students, input.layout);
    if (!load.data) return [present];
    return load.data.map(({ record, students }) => {
      // The present class is taken from the draft and not from the query, so its targets follow
      // changes of students and layout that are not saved yet.
      if (record.id === currentClass.id) return present;
      const memory = readSeatingRuleMemory(record.id);
      // The mode of the present draft picks which remembered layout is used for the other classes
      // too. Without one, a default is made for the number of students.
      const layout = mode === 'function-room' ? memory?.functionalRoomLayout : memory?.layout;
      return templateTargetOf(record, students, layout ?? defaultClassroomLayout(students.length));
    });
  }, [load.data, currentClass, mode, input.students, input.layout]);
  return { targets, isLoading: load.isPending };
}
