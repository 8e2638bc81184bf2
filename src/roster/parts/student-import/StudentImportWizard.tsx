import { Download } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Steps } from '#core/kit/Steps.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { downloadStudentImportFile } from '../../client/student-import.ts';
import { FilePanel } from './FilePanel.tsx';
import { ManualPanel } from './ManualPanel.tsx';
import { MappingStep } from './MappingStep.tsx';
import { PastePanel } from './PastePanel.tsx';
import { ResultStep } from './ResultStep.tsx';
import { SmartPanel } from './SmartPanel.tsx';
import { TransferDialog } from './TransferDialog.tsx';
import {
  type ImportMode,
  type StudentImport,
  type StudentImportWizardProps,
  useStudentImport,
} from './use-student-import.ts';
import { WizardFooter } from './WizardFooter.tsx';

const ID = 'student-import';
const MODES: { value: ImportMode; label: string }[] = [
  { value: 'paste', label: '文本导入' },
  { value: 'smart', label: '智能导入' },
  { value: 'file', label: '上传文件' },
  { value: 'manual', label: '逐个添加' },
];

/** How students get into a class: pasted, out of a file or picture, or one by one. */
export function StudentImportWizard(props: StudentImportWizardProps) {
  const wizard = useStudentImport(props);
  const { mode, step, table } = wizard;
  return (
    <div className="flex flex-col gap-5">
      {mode === 'manual' ? null : (
        <Steps
          ariaLabel="导入步骤"
          steps={[mode === 'file' ? '选择文件' : '粘贴学生信息', '智能匹配', '提交成功']}
          current={wizard.isImported ? 2 : Math.min(step, 2) - 1}
        />
      )}
      {step === 1 ? <Sources wizard={wizard} classId={props.classId} /> : null}
      {step === 2 && table ? <MappingStep wizard={wizard} table={table} /> : null}
      {step === 3 ? <ResultStep wizard={wizard} /> : null}
      <TransferDialog wizard={wizard} />
    </div>
  );
}

function Sources({ wizard, classId }: { wizard: StudentImport; classId: string | null }) {
  const { mode, table, isBusy } = wizard;
  return (
    <>
      <div className="relative">
        <Tabs id={ID} ariaLabel="导入方式" tabs={MODES} value={mode} onChange={wizard.selectMode} disabled={isBusy} />
        {mode === 'file' ? <TemplateButton disabled={isBusy} /> : null}
      </div>
      <div role="tabpanel" id={`${ID}-panel-${mode}`} aria-labelledby={`${ID}-tab-${mode}`}>
        {mode === 'paste' ? <PastePanel wizard={wizard} /> : null}
        {mode === 'smart' ? <SmartPanel wizard={wizard} /> : null}
        {mode === 'file' ? <FilePanel wizard={wizard} /> : null}
        {mode === 'manual' ? <ManualPanel key={wizard.addedCount} wizard={wizard} classId={classId} /> : null}
      </div>
      <WizardFooter wizard={wizard}>
        {table ? (
          <>
            <span className="min-w-0 flex-1 text-small">
              已解析 {table.sourceLabel || '当前数据'}，共 {wizard.rows.length} 行
            </span>
            <Button disabled={isBusy} onClick={() => wizard.goTo(2)}>
              下一步：智能匹配
            </Button>
          </>
        ) : null}
      </WizardFooter>
    </>
  );
}

function TemplateButton({ disabled }: { disabled: boolean }) {
  // A failed download has been told by the client.
  const download = () => downloadStudentImportFile('/template', 'kelvo-student-import.xlsx').catch(() => {});
  return (
    <Button
      variant="ghost"
      size="sm"
      disabled={disabled}
      onClick={download}
      className="absolute top-1 right-0 max-md:static max-md:mt-2"
    >
      <Download />
      下载模板
    </Button>
  );
}
