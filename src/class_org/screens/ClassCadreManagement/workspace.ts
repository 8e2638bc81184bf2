import { createContext, type RefObject, useContext } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import type { RosterStudent } from '#roster/contract.ts';
import type { CadreSelection, CadreSnapshot, CadreStore } from '../../model/cadre/cadre-store.ts';
import type { CadreChartLayout } from '../../model/cadre/chart-layout.ts';
import type { CadreNodeEdit } from '../../model/cadre/edit-cadre-store.ts';
import type { CadreDesk, CadreDeskState } from './desk/cadre-desk.ts';
import type { Appointments } from './use-appointments.ts';

/** Said of an appointment until the service has it. */
export const UNCONFIRMED = '任命已暂存在本机，但班级云端尚未确认保存；请先处理上方同步状态。';

/** What each dialog is about while it is open. They may stand over one another. */
export interface CadreDialogs {
  appointment: { role: string };
  /** The department in which the position is to stand. */
  addRole: { groupId: string };
  ownership: { groupId: string; role?: string };
  editor: { isFullScreen: boolean };
  node: { action: CadreNodeEdit; nodeId: string | null };
  remove: { selection: CadreSelection };
  term: Record<never, never>;
  snapshot: CadreSnapshot;
}

/** Closed ones stay for a moment, to go softly; each opening begins afresh. */
export type CadreDialogStates = {
  [Name in keyof CadreDialogs]?: { about: CadreDialogs[Name]; isOpen: boolean; opening: number };
};

/** What the component of a dialog is given. */
export interface CadreDialogProps<Name extends keyof CadreDialogs> {
  open: boolean;
  about: CadreDialogs[Name];
}

/** The officers of one class while a page works on them. */
export interface CadreWorkspace {
  currentClass: ClassRecord;
  appointments: Appointments;
  desk: CadreDesk;
  chart: CadreDeskState;
  layout: CadreChartLayout;
  /** The chart that is drawn on the page, for the export. */
  drawing: RefObject<SVGSVGElement | null>;
  students: readonly RosterStudent[];
  studentNames: ReadonlyMap<string, string>;
  isRosterLoading: boolean;
  mayEdit: boolean;
  /** Stops appointments and changes of the chart until the page is refreshed. */
  pageError: string;
  failPage(error: string): void;
  /** Reads everything anew, in a new workspace. */
  refresh(): void;
  /** The last thing that was done. */
  message: string;
  say(message: string): void;
  /** Nothing can be typed: the user may not, or the chart is not known for certain. */
  isLocked: boolean;
  /** Nothing can be changed at all. */
  isBusy: boolean;
  /** Changes the structure; a refusal is told in the open dialog and in a toast, and answered with false. */
  change(edit: (store: CadreStore) => CadreStore): boolean;
  selectedNodeId: string | null;
  selectNode(id: string | null): void;
  selectedRole: string | null;
  selectRole(role: string): void;
  dialogs: CadreDialogStates;
  open<Name extends keyof CadreDialogs>(name: Name, about: CadreDialogs[Name]): void;
  close(name: keyof CadreDialogs): void;
}

const Workspace = createContext<CadreWorkspace | null>(null);
export const CadreWorkspaceProvider = Workspace.Provider;

export function useCadreWorkspace(): CadreWorkspace {
  const workspace = useContext(Workspace);
  if (!workspace) throw new Error('No officers are being worked on here.');
  return workspace;
}
