import { Camera, FileSpreadsheet, Pencil, Printer } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { phoneActionBar } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { useOpening } from '#core/kit/use-opening.ts';
import { useLoad } from '#core/request/load.tsx';
import type { Saving } from '#core/request/use-saving.ts';
import { listGrowthRules } from '#growth/client/growth-rules.ts';
import { mergeEvaluationRuleTemplates } from '#growth/model/evaluation-rows.ts';
import { useLeadsClass } from '#roster/parts/use-class-rights.ts';
import type { DutyCell } from '../../../model/duty/duty-draft.ts';
import { buildDutySheet } from '../../../model/duty/duty-sheet.ts';
import { DutyCellDialog } from './DutyCellDialog.tsx';
import { DutyPrintDialog } from './DutyPrintDialog.tsx';
import { DutyReviewDialog, type ReviewTarget } from './DutyReviewDialog.tsx';
import { DutyRosterTable } from './DutyRosterTable.tsx';
import { DutySnapshotDialog } from './DutySnapshotDialog.tsx';
import { DutyTableDialog } from './DutyTableDialog.tsx';
import { downloadDutyWorkbook } from './download-duty-workbook.ts';
import { type FilledDutyContext, useDutyEditor } from './use-duty-editor.ts';

/** The duty roster of a class, from the moment when `context` was read. */
export function DutyRosterEditor({ context, saving }: { context: FilledDutyContext; saving: Saving }) {
  const classId = context.class.id;
  const { draft, isDirty, overlaps, change, save, applySnapshot } = useDutyEditor(context, saving);
  const busy = saving.isSaving;
  const isLeader = useLeadsClass(classId) ?? true;
  const sheet = useMemo(() => buildDutySheet(draft, context), [draft, context]);
  const { open, openings, show, close } = useDialogs<'cell' | 'table' | 'snapshots' | 'print'>();
  const [cell, setCell] = useState<DutyCell | null>(null);
  const review = useOpening<ReviewTarget>();
  const rules = useLoad(['duty-reviews', classId], async (signal) =>
    mergeEvaluationRuleTemplates(await listGrowthRules(classId, true, signal)).filter(
      ({ category }) => category === '劳',
    ),
  );
  const labourRules = rules.data ?? [];

  function openCell(chosen: DutyCell) {
    setCell(chosen);
    show('cell');
  }

  return (
    <>
      <Sheet className="flex flex-wrap items-center gap-x-4 gap-y-3 px-5 py-3 max-md:px-4">
        <div className="min-w-0 flex-1 basis-64">
          <p className="text-small">
            {isLeader ? '点击格子安排学生或填写文字，同一天可兼任多个岗位。' : '值日由班主任安排，当前账号仅可查看。'}
          </p>
          <p role="status" className="text-small text-warn empty:hidden">
            {isDirty && '有未保存修改'}
            {isDirty && overlaps && '，已放到别处刚保存的值日表上，请核对后保存'}
            {isDirty && overlaps && overlaps.length > 0 && `。两边都改过、现在显示这里的内容：${overlaps.join('；')}`}
          </p>
        </div>
        <div className="flex flex-wrap gap-2">
          {isLeader && (
            <>
              <Button variant="secondary" disabled={busy} onClick={() => show('table')}>
                <Pencil />
                编辑表格
              </Button>
              <Button variant="secondary" disabled={busy} onClick={() => show('snapshots')}>
                <Camera />
                快照
              </Button>
            </>
          )}
          <Button
            variant="secondary"
            disabled={busy}
            onClick={() => saving.save(() => downloadDutyWorkbook(sheet), 'Excel 导出失败')}
          >
            <FileSpreadsheet />
            导出 Excel
          </Button>
          <Button variant="secondary" disabled={busy} onClick={() => show('print')}>
            <Printer />
            A4 打印
          </Button>
          {isLeader && (
            <div data-desktop-page-actions className={classNames('md:contents', phoneActionBar)}>
              <Button loading={busy} loadingText="处理中…" disabled={!isDirty} onClick={() => save()}>
                保存值日表
              </Button>
            </div>
          )}
        </div>
      </Sheet>
      <Sheet>
        <DutyRosterTable draft={draft} context={context} disabled={busy || !isLeader} onCellSelect={openCell} />
      </Sheet>

      {cell && (
        <DutyCellDialog
          key={`cell-${openings.cell}`}
          cell={cell}
          draft={draft}
          context={context}
          mayReview={labourRules.length > 0}
          open={open === 'cell'}
          onClose={close}
          onConfirm={change}
          onReview={review.open}
        />
      )}
      {cell && review.subject && (
        <DutyReviewDialog
          classId={classId}
          task={cell.task}
          target={review.subject}
          rules={labourRules}
          open={review.isOpen}
          onClose={review.close}
        />
      )}
      {openings.table && (
        <DutyTableDialog
          key={`table-${openings.table}`}
          draft={draft}
          open={open === 'table'}
          onClose={close}
          onConfirm={change}
        />
      )}
      <DutySnapshotDialog
        key={`snapshots-${openings.snapshots}`}
        classId={classId}
        draft={draft}
        open={open === 'snapshots'}
        onClose={close}
        onApply={applySnapshot}
      />
      {openings.print && (
        <DutyPrintDialog
          key={`print-${openings.print}`}
          sheet={sheet}
          isDirty={isDirty}
          open={open === 'print'}
          onClose={close}
        />
      )}
    </>
  );
}
