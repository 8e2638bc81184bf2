/** The draft, the plan in use and the snapshots: one of them is shown. */
export interface Versions {
  /** The plan in use, or back to the draft. */
  showSaved(on: boolean): void;
  selectSnapshot(snapshotId: string): void;
  renameSnapshot(snapshotId: string, name: string): void;
  deleteSnapshot(snapshotId: string): void;
  setPlanName(name: string): void;
  reloadCurrentPlan(): void;
  /** 基于此版本编辑 */
  editShownVersion(): void;
}

export function useVersions(): Versions {
  const nothingYet = () => {};
  return {
    showSaved: nothingYet,
    selectSnapshot: nothingYet,
    renameSnapshot: nothingYet,
    deleteSnapshot: nothingYet,
    setPlanName: nothingYet,
    reloadCurrentPlan: nothingYet,
    editShownVersion: nothingYet,
  };
}
