import { Download } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { downloadStudentImportFile } from '../../client/student-import.ts';
import type { ImportPrecheckResult, StudentImportRow } from '../../contract/student-import.ts';
import { ResultTable } from './ResultTable.tsx';
import type { StudentImport } from './use-student-import.ts';
import { WizardFooter } from './WizardFooter.tsx';

export function ResultStep({ wizard }: { wizard: StudentImport }) {
  const { task, taskRows, rows } = wizard;
  return (
    <div className="flex flex-col gap-4">
      {task ? <PrecheckSummary task={task} rows={rows} /> : null}
      <ResultTable taskRows={taskRows} rows={rows} anomalies={wizard.table?.anomalies} />
      <WizardFooter wizard={wizard}>{task ? <ResultActions wizard={wizard} task={task} /> : null}</WizardFooter>
    </div>
  );
}

function ResultActions({ wizard, task }: { wizard: StudentImport; task: ImportPrecheckResult }) {
  const hasErrors = wizard.taskRows?.some(({ errorCodes }) => errorCodes.length > 0);
  const downloadErrors = () =>
    downloadStudentImportFile(`/tasks/${task.taskId}/error-file`, 'student-import-errors.xlsx').catch(() => {});
  return (
    <>
      <Button variant="ghost" disabled={wizard.isBusy} onClick={() => wizard.goTo(2)}>
        上一步
      </Button>
      <span className="flex-1" />
      {hasErrors ? (
        <Button variant="secondary" onClick={downloadErrors}>
          <Download />
          下载错误文件
        </Button>
      ) : null}
      <Button
        className="max-md:w-full"
        disabled={!task.commitAllowed}
        loading={wizard.isBusy}
        loadingText="正在提交…"
        onClick={wizard.submit}
      >
        确认导入有效行
      </Button>
    </>
  );
}

function PrecheckSummary({ task, rows }: { task: ImportPrecheckResult; rows: readonly StudentImportRow[] }) {
  const { created, updated, skipped, failed, transferred = 0 } = task.summary;
  const notes = notesOf(task, rows);
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <h3 className="font-semibold text-ink text-lead">预检结果</h3>
        <StatusBadge>模板版本 {task.templateVersion}</StatusBadge>
      </div>
      <div className="flex flex-wrap gap-2">
        <Count tone={created ? 'good' : 'none'}>新建 {created}</Count>
        <Count tone={updated ? 'warn' : 'none'}>更新 {updated}</Count>
        <Count tone="none">跳过 {skipped}</Count>
        <Count tone={failed ? 'bad' : 'none'}>失败 {failed}</Count>
        {transferred > 0 ? <Count tone="warn">将调走 {transferred} 名学生</Count> : null}
      </div>
      {notes.length > 0 ? (
        <ul className="flex list-disc flex-col gap-1 pl-5 text-small">
          {notes.map((note) => (
            <li key={note}>{note}</li>
          ))}
        </ul>
      ) : null}
    </div>
  );
}

const COUNT_TONES = {
  good: 'bg-good-soft text-good',
  warn: 'bg-warn-soft text-warn',
  bad: 'bg-bad-soft text-bad',
  none: 'bg-sunken text-ink-2',
};

function Count({ tone, children }: { tone: keyof typeof COUNT_TONES; children: ReactNode }) {
  return (
    <span className={classNames('rounded-control px-3 py-1 font-semibold text-body', COUNT_TONES[tone])}>
      {children}
    </span>
  );
}

function notesOf({ summary, commitAllowed }: ImportPrecheckResult, rows: readonly StudentImportRow[]): string[] {
  const { updated, skipped, failed, transferred = 0, joined = 0, onlyJoined = 0, overwrittenFields } = summary;
  const matched = updated - onlyJoined;
  const notes: string[] = [];
  if (transferred > 0) {
    notes.push(
      `将调走 ${transferred} 名学生：他们当前在其他行政班在读。提交时可选择「保持现状」（只更新资料，不调班）或「调走学生」（调入本班，原班标记为调出）。`,
    );
  }
  if (joined > 0) notes.push(`将加入 ${joined} 名已有档案的学生。`);
  if (matched > 0) {
    if (overwrittenFields) {
      notes.push(`将覆盖 ${matched} 名已匹配学生的已映射字段（共 ${overwrittenFields} 个字段值）。`);
    } else if (rows[0]?.fieldMask.length) {
      notes.push(`已匹配 ${matched} 名学生，他们的已映射字段没有变化。`);
    } else notes.push(`已匹配 ${matched} 名学生，但本次没有选择可写入的字段。`);
  }
  if (skipped > 0) {
    notes.push(
      `有 ${skipped} 行显示“跳过”：这些学生已存在，且当前策略选择了“跳过”，不是字段识别失败。需要更新资料，请点“上一步”选择“覆盖已映射字段”后重新预检。`,
    );
  }
  // Students who are all skipped are no rows to mend.
  if (!commitAllowed && failed > 0) notes.push('存在无法导入的行，请下载错误文件修正后重新导入。');
  return notes;
}
