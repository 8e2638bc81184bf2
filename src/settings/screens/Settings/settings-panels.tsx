/*
 * Maps the id of each settings group to its icon and to a panel whose code is loaded on demand.
 * Every panel takes the same props, so the page that shows them can render any entry without
 * knowing which it is. Adding a group here means giving an id, an icon and a loader; the id has to
 * be the one by which the group is looked up, as the record's type accepts any string.
 */
import {
  BellRing,
  BookOpen,
  Database,
  GraduationCap,
  KeyRound,
  ListTodo,
  type LucideIcon,
  Puzzle,
  School,
  Settings,
  Shield,
  SlidersHorizontal,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { lazy } from '#core/lazy.tsx';

/** What every panel is given; most need nothing of it. */
export type SettingsPanelProps = {
  /** Whose preferences are shown; null for a guest. */
  ownerId: string | null;
  showGroup: (id: string) => void;
  createOrganization: () => void;
};

/**
 * Takes a function rather than a promise, so that import() doesn't run when this table is built.
 * Each loader picks the named component out of its module, and keeps the path as a literal so that
 * a bundler can split it into a chunk of its own. Four skeleton lines stand in until the code is
 * there.
 */
const panel = (load: () => Promise<ComponentType<SettingsPanelProps>>) => lazy(load, <TextSkeleton lines={4} />);

/** The icon and the body of each group, which comes when its tab is pointed at. */
export const settingsPanels: Record<string, { icon: LucideIcon; Panel: ReturnType<typeof panel> }> = {
  'account-security': {
    icon: KeyRound,
    Panel: panel(async () => (await import('./account/AccountPanel.tsx')).AccountPanel),
  },
  general: {
    icon: Settings,
    Panel: panel(async () => (await import('./general/GeneralSettingsPanel.tsx')).GeneralSettingsPanel),
  },
  datetime: {
    icon: SlidersHorizontal,
    Panel: panel(async () => (await import('./datetime/DateTimeSettingsPanel.tsx')).DateTimeSettingsPanel),
  },
  notifications: {
    icon: BellRing,
    Panel: panel(async () => (await import('./notifications/WebhookSettingsPanel.tsx')).WebhookSettingsPanel),
  },
  plugins: {
    icon: Puzzle,
    Panel: panel(async () => (await import('./plugins/PluginsSettingsPanel.tsx')).PluginsSettingsPanel),
  },
  data: {
    icon: Database,
    Panel: panel(async () => (await import('./data/DataSettingsPanel.tsx')).DataSettingsPanel),
  },
  lists: {
    icon: ListTodo,
    Panel: panel(async () => (await import('./lists/ListSettingsPanel.tsx')).ListSettingsPanel),
  },
  permissions: {
    icon: Shield,
    Panel: panel(async () => (await import('./permissions/PermissionsPanel.tsx')).PermissionsPanel),
  },
  organization: {
    icon: School,
    Panel: panel(async () => (await import('./organization/OrganizationPanel.tsx')).OrganizationPanel),
  },
  assignments: {
    icon: BookOpen,
    Panel: panel(async () => (await import('./assignments/AssignmentSettingsPanel.tsx')).AssignmentSettingsPanel),
  },
  teaching: {
    icon: GraduationCap,
    Panel: panel(async () => (await import('./teaching/TeachingSettingsPanel.tsx')).TeachingSettingsPanel),
  },
};
