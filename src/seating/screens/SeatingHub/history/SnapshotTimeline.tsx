/** 座位快照, newest first. */
export function SnapshotTimeline() {
  return null;
}
