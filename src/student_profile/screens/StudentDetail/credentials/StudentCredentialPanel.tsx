/** Without a sheet around it: it stands in one on the page, and in a drawer on phones. */
export function StudentCredentialPanel(_props: { studentId: string; onBusyChange?: (isBusy: boolean) => void }) {
  return null;
}
