import { StatusPanel } from '#core/kit/StatusPanel.tsx';

export type ImportMode = 'paste' | 'smart' | 'file' | 'manual';

export interface StudentImportWizardProps {
  classId: string | null;
  initialMode?: ImportMode;
  /** After each commit; `keepOpen` when there is still something to read or to enter. */
  onImported: (outcome?: { keepOpen: boolean }) => void;
  onBusyChange: (busy: boolean) => void;
}

export function StudentImportWizard(_props: StudentImportWizardProps) {
  return <StatusPanel title="学生导入正在准备" description="很快就能在这里导入或补充学生名册。" />;
}
