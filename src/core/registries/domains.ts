/*
 * Lays down the closed sets of domain ids and icon names that route rows are typed against, and
 * the ordered catalogue in which each domain gets its label and icon.
 */
import { createRegistry } from './registry.ts';

/** The names under which routes and domains ask for a navigation icon; the shell draws them. */
export type NavIconName =
  | 'archive'
  | 'armchair'
  | 'book-open'
  | 'brush-cleaning'
  | 'building'
  | 'calendar'
  | 'calendar-clock'
  | 'calendar-range'
  | 'chart'
  | 'chart-no-axes-combined'
  | 'clipboard'
  | 'contact-round'
  | 'courseware'
  | 'dices'
  | 'file-chart-column'
  | 'file-pen-line'
  | 'file-stack'
  | 'folder-kanban'
  | 'footprints'
  | 'gift'
  | 'graduation-cap'
  | 'hand-heart'
  | 'layout-dashboard'
  | 'list-checks'
  | 'list-todo'
  | 'message-square'
  | 'messages-square'
  | 'notebook-pen'
  | 'presentation'
  | 'scan-line'
  | 'settings'
  | 'shield'
  | 'sprout'
  | 'table-2'
  | 'timer'
  | 'user-plus'
  | 'users'
  | 'wrench';

/**
 * A new domain needs its name here and a row below; the compiler refuses a row with an unknown id.
 */
export type DomainId = 'workbench' | 'class' | 'growth' | 'tools' | 'affairs';

export type NavDomain = { id: DomainId; label: string; icon: NavIconName; order: number };

/**
 * createRegistry keeps the order of these lines and does not sort by `order`, so the two must
 * agree.
 */
export const DomainRegistry = createRegistry<NavDomain>('DomainRegistry', [
  { id: 'workbench', label: '工作台', icon: 'layout-dashboard', order: 10 },
  { id: 'class', label: '班级', icon: 'users', order: 20 },
  { id: 'growth', label: '成长', icon: 'sprout', order: 30 },
  { id: 'tools', label: '工具', icon: 'wrench', order: 40 },
  { id: 'affairs', label: '事务', icon: 'clipboard', order: 50 },
]);
