/*
 * Lists the actions the dashboard offers and changes a choice of them. The choice is an ordered
 * list of ids held by the caller: toggling returns a new array and leaves the given one untouched.
 */
import type { NavIconName } from '#core/registries/domains.ts';
import type { QuickActionId } from '../preferences/model/preference-keys.ts';

export interface QuickAction {
  id: QuickActionId;
  routeId: string;
  title: string;
  icon: NavIconName;
}

export const quickActions: readonly QuickAction[] = [
  { id: 'CLASS_DISPLAY', routeId: 'tools.display', title: '班级大屏', icon: 'presentation' },
  { id: 'QUICK_REWARD', routeId: 'growth.rewards', title: '快速加分', icon: 'gift' },
  { id: 'ASSIGN_TASK', routeId: 'tasks.assignments', title: '作业收集', icon: 'file-stack' },
  { id: 'TEACHER_COLLABORATION', routeId: 'class.collaboration', title: '教师协作', icon: 'messages-square' },
  { id: 'BEHAVIOR_RECORD', routeId: 'growth.behavior', title: '行为记录', icon: 'clipboard' },
  { id: 'RANDOM_PICKER', routeId: 'tools.random-picker', title: '随机点名', icon: 'dices' },
];

export const MOST_QUICK_ACTIONS = 4;

export function toggleQuickAction(chosen: readonly QuickActionId[], id: QuickActionId, wanted: boolean) {
  const others = chosen.filter((one) => one !== id);
  if (!wanted) return others;
  // An id already chosen keeps its place. At the limit a further one is dropped silently: with A,
  // B, C, D chosen, wanting E gives A, B, C, D.
  return chosen.includes(id) || chosen.length >= MOST_QUICK_ACTIONS ? [...chosen] : [...chosen, id];
}
