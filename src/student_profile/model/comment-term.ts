import { shanghaiToday } from '#core/time/school-dates.ts';
import { currentAcademicTerm } from '#grades/model/academic-term.ts';
import type { TermSelection } from '../contract.ts';

/**
 * The term for which comments are written on a day. February still counts to the first one: where the spring festival is
 * late, they are finished then.
 */
export function commentTermOf(day = shanghaiToday()): TermSelection {
  const lastOfJanuary = day.replace(/-02-..$/, '-01-31');
  return currentAcademicTerm(new Date(`${lastOfJanuary}T00:00`));
}
