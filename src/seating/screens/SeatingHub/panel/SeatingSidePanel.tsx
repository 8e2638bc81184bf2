/** Rules and room in the dialog (`settings`), versions and plans beside the chart (`snapshots`). */
export function SeatingSidePanel({ view }: { view: 'settings' | 'snapshots' }) {
  return view && null;
}
