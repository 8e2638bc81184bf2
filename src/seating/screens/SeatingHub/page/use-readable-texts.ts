import { useMemo } from 'react';
import { readableTexts } from '../../../model/readable-texts.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useShownPlan } from './use-shown-plan.ts';

/** For reasons and scores of the plan that is shown: names in place of ids. */
export function useReadableTexts(): (text: string) => string {
  const { customRules, input } = useSeatingWorkbench().draft;
  const { layout } = useShownPlan();
  const { students } = input;
  return useMemo(() => readableTexts({ students, layout, customRules }), [students, layout, customRules]);
}
