/*
 * Shows the import of a sheet as a dialog of three steps and offers the action that each step
 * allows. The state sits in `useScoreImport`; the parts below receive it as `wizard`. Choices are
 * made in Input, the precheck brings a `summary`, and the commit leads to `written`. Once `isSent`
 * is set, the choices can be looked at but not changed until a new import is started.
 */
import { useId, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Steps } from '#core/kit/Steps.tsx';
import type { GradeCentre } from '../use-grade-centre.ts';
import { ImportOutcome } from './ImportOutcome.tsx';
import { ImportSettings } from './ImportSettings.tsx';
import { ImportSource } from './ImportSource.tsx';
import { type ScoreImport, useScoreImport } from './use-score-import.ts';

const MODES = {
  class: '班级模式支持一张表导入多个学科，系统会按学科分别建立考试成绩。',
  teacher: '任课教师模式按一个学科导入，可在同一张表中包含多个班级。',
};
/**
 * The current step is 0 before the precheck and 1 with a summary. After writing it is 3, one past
 * the last index, so that no step is shown as still under way.
 */
const STEPS = ['选择成绩', '核对预检', '写入成绩'];

/** Brings the scores of a sheet into one exam, or into one for each of its subjects. */
export function ScoreImportWizard({
  open,
  onClose,
  centre,
}: {
  open: boolean;
  onClose: () => void;
  centre: GradeCentre;
}) {
  // Called here and not inside the dialog, so that the progress outlives closing it, for as long
  // as this component stays mounted.
  const wizard = useScoreImport({ open, centre });
  const { summary, written, isSent } = wizard;
  return (
    <Dialog
      open={open}
      width="lg"
      busy={wizard.isBusy}
      onClose={onClose}
      title="导入成绩"
      description={`${MODES[centre.viewMode]}预检会创建考试与导入批次；确认导入后才写入学生成绩。关闭窗口保留本页进度，刷新或离开页面后不能恢复。`}
      subhead={<Steps ariaLabel="导入步骤" steps={STEPS} current={written ? STEPS.length : summary ? 1 : 0} />}
      footer={<Footer wizard={wizard} onClose={onClose} />}
    >
      <div className="flex flex-col gap-4">
        {isSent ? <LockedInput wizard={wizard} /> : <Input wizard={wizard} />}
        <ImportOutcome wizard={wizard} />
      </div>
    </Dialog>
  );
}

/** What has been chosen, for whoever wants to look. */
function LockedInput({ wizard }: { wizard: ScoreImport }) {
  const { source, workbook } = wizard.choices;
  // The settings are drawn only while the details are open, which spares building long option
  // lists that nobody looks at.
  const [isOpen, setOpen] = useState(false);
  return (
    <details
      onToggle={(event) => setOpen(event.currentTarget.open)}
      className="rounded-sheet border border-line px-4 py-2.5 text-small"
    >
      <summary className="cursor-pointer">
        {source === 'file' ? workbook?.fileName : '粘贴的成绩'} · 导入设置已锁定，开始新导入后可以修改
      </summary>
      {isOpen ? (
        <div className="mt-3">
          <Input wizard={wizard} />
        </div>
      ) : null}
    </details>
  );
}

function Input({ wizard }: { wizard: ScoreImport }) {
  // The fieldset disables every native control inside it at once. It needs `min-w-0` because
  // browsers don't let a fieldset shrink below its content by default.
  return (
    <fieldset disabled={wizard.isBusy || wizard.isSent} className="flex min-w-0 flex-col gap-4">
      <ImportSource wizard={wizard} />
      <ImportSettings wizard={wizard} />
    </fieldset>
  );
}

function Footer({ wizard, onClose }: { wizard: ScoreImport; onClose: () => void }) {
  const { isBusy, summary, written, hasCommits } = wizard;
  // 0 before the precheck as well as when no row can be imported; either way there is nothing to
  // confirm.
  const ready = summary?.ready ?? 0;
  const reasonId = useId();
  let confirmText = summary ? `确认导入 ${ready} 条` : '确认导入';
  // Comes last to replace the count: some subjects are already committed, and the button now
  // stands for the rest.
  if (hasCommits) confirmText = '重试未完成科目';
  // `isBusy` covers several kinds of work, and `summary` tells them apart: without one the
  // precheck button shows the progress, unless a file is being read, and with one the confirm
  // button does.
  return (
    <>
      <Button variant="ghost" disabled={isBusy} onClick={wizard.startAnew} className="mr-auto">
        开始新导入
      </Button>
      {wizard.isFullScoreTooLow && !wizard.blockedBy && !wizard.isSent ? (
        // The fields stand further up or down: once checked, they can't be changed.
        <p className="self-center text-small text-warn max-md:order-first max-md:basis-full">
          满分低于表中的最高分，请先核对
        </p>
      ) : null}
      {wizard.blockedBy && !written && !isBusy ? (
        <p
          id={reasonId}
          role="status"
          className="min-w-0 flex-1 self-center text-note max-md:order-first max-md:basis-full"
        >
          {wizard.blockedBy}
        </p>
      ) : null}
      <Button variant="secondary" disabled={isBusy} onClick={onClose}>
        关闭
      </Button>
      {written ? null : (
        <>
          <Button
            variant={summary ? 'secondary' : 'primary'}
            className={summary ? 'max-md:hidden' : undefined}
            aria-describedby={wizard.blockedBy ? reasonId : undefined}
            disabled={!wizard.canPrecheck || (isBusy && summary !== null)}
            loading={isBusy && !summary && !wizard.isReadingFile}
            loadingText="正在预检…"
            onClick={wizard.precheck}
          >
            预检
          </Button>
          <Button
            className={summary ? undefined : 'max-md:hidden'}
            disabled={ready === 0 || !wizard.isConfirmed}
            loading={isBusy && summary !== null}
            loadingText="正在提交…"
            onClick={wizard.commit}
          >
            {confirmText}
          </Button>
        </>
      )}
    </>
  );
}
