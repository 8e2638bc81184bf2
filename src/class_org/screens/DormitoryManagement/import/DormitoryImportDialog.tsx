/*
 * Leads a teacher through importing dormitory assignments in three steps: giving a source,
 * checking the matches, and reading the result. `useDormitoryImport` holds the state and does the
 * work, while the dialog picks what to show from its `step`. The same `list` object goes to the
 * body and to the footer, so both follow one state. Reading a source moves to step 1 and a commit
 * to step 2, from where rows with problems can be taken back to step 1.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Steps } from '#core/kit/Steps.tsx';
import { DORMITORY_SCREENSHOT_PROMPT } from '#roster/parts/student-import/import-prompts.ts';
import { SmartSource } from '#roster/parts/student-import/SmartSource.tsx';
import type { Dormitory } from '../use-dormitory.ts';
import { MatchingStep } from './MatchingStep.tsx';
import { PrecheckTable } from './PrecheckTable.tsx';
import { type CommittedImport, type DormitoryImport, useDormitoryImport } from './use-dormitory-import.ts';

/**
 * The position in this list is the `step` of the import, which counts from 0.
 */
const STEPS = ['粘贴宿舍信息', '智能匹配', '提交成功'];
const PROMPT_STEPS = [
  '复制下面的详细提示词。',
  '在豆包等你选择的 AI 工具中手动上传原截图，并发送提示词。',
  '复制 AI 返回的 TSV 表格，粘贴到上方输入框，点“识别文本”；核对学号、姓名和宿舍匹配后再提交。',
];

/** Takes where the students of a class live from a list that the teacher has. */
export function DormitoryImportDialog({
  dormitory,
  className,
  open,
  onClose,
}: {
  dormitory: Dormitory;
  className: string;
  open: boolean;
  onClose: () => void;
}) {
  // This runs whether or not the dialog is open, so the progress belongs to the mounted component
  // and not to `open`: closing alone does not reset it.
  const list = useDormitoryImport(dormitory, className);
  const { step, isBusy, errorText, committed } = list;
  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isBusy}
      width="xl"
      title="智能导入宿舍安排"
      description="核对匹配结果后，确认导入会把宿舍号和住宿类型写回对应学生档案，并同步到宿舍管理。"
      subhead={<Steps ariaLabel="导入步骤" steps={STEPS} current={step} />}
      footer={<Footer dormitory={dormitory} list={list} onClose={onClose} />}
    >
      <div className="flex flex-col gap-4">
        {errorText && (
          <p role="alert" className="rounded-control bg-bad-soft px-3 py-2 text-bad text-small">
            {errorText}
          </p>
        )}
        {step === 0 && (
          <>
            {!dormitory.isComplete && (
              <p role="status" className="text-small text-warn">
                学生档案尚未读取完成，读取完成后才能准确匹配学号和姓名。
              </p>
            )}
            <SmartSource
              label="智能导入宿舍安排"
              placeholder="粘贴含学号、姓名和宿舍号的图片、文档或文本到这里，智能识别导入。也可以粘贴 AI 整理后的表格文本。"
              hint="支持文本、CSV、Excel、PDF 和常见图片，最大 8MB"
              text={list.text}
              onTextChange={list.setText}
              onText={list.recognizeText}
              onFile={list.recognizeFile}
              isBusy={isBusy}
              hasFailed={errorText !== ''}
              prompt={DORMITORY_SCREENSHOT_PROMPT}
              promptSteps={PROMPT_STEPS}
            />
          </>
        )}
        {step === 1 && <MatchingStep students={dormitory.students} list={list} />}
        {step === 2 && committed && <Result committed={committed} />}
      </div>
    </Dialog>
  );
}

/**
 * Leaving is possible at each step unless work is running. Committing is offered at step 1 only,
 * and going back to correct at step 2 only.
 */
function Footer({ dormitory, list, onClose }: { dormitory: Dormitory; list: DormitoryImport; onClose: () => void }) {
  const { step, isBusy, source, matched, committed } = list;
  // Counted over all matched rows, whatever filter the table shows. With 0 the button stays usable
  // and only its wording changes.
  const toUpdate = matched.filter(({ action }) => action === 'UPDATE').length;
  // Rows cannot be committed without a column for the name and one for the room. An unmapped field
  // is an empty string, and a missing source counts as unmapped too.
  const isMapped = Boolean(source?.mapping.fullName && source.mapping.dormitory);
  // A row can go wrong in two ways: it was sent and the write failed, or it was INVALID at
  // matching. Rows that are UNCHANGED give no reason to go back.
  const hasProblems =
    committed?.outcomes.some(({ status }) => status === 'FAILED') ||
    committed?.rows.some(({ action }) => action === 'INVALID');
  return (
    <>
      {step === 2 && hasProblems && (
        <Button variant="secondary" onClick={list.correct}>
          返回修正
        </Button>
      )}
      <Button variant={step === 2 ? 'primary' : 'secondary'} disabled={isBusy} onClick={onClose}>
        {step === 2 ? '关闭' : '取消'}
      </Button>
      {step === 1 && (
        <Button
          disabled={isGuestPreview() || !dormitory.isComplete || !isMapped}
          loading={isBusy}
          loadingText="正在导入…"
          onClick={list.commit}
        >
          {toUpdate > 0 ? `导入 ${toUpdate} 条有效安排` : '确认预检结果'}
        </Button>
      )}
    </>
  );
}

function Result({ committed }: { committed: CommittedImport }) {
  // `outcomes` tells of the rows that were sent, `rows` of the whole list. With 6 UPDATED, 1
  // FAILED, 2 UNCHANGED and 1 INVALID that was not sent, the summary says 6, 1 and 2; the last one
  // is seen only in the table below.
  const { rows, outcomes, capacityResults } = committed;
  const updated = outcomes.filter(({ status }) => status === 'UPDATED').length;
  const unchanged = rows.filter(({ action }) => action === 'UNCHANGED').length;
  // Capacity results can include rooms that did not grow, so these are left out. A room 501 that
  // went from 1 to 2 places for 2 occupants reads "501 1→2 人（2 人入住）".
  const grown = capacityResults
    .filter(({ expanded }) => expanded)
    .map(({ room, previousCapacity, capacity, occupants }) => {
      return `${room} ${previousCapacity}→${capacity} 人（${occupants} 人入住）`;
    });
  return (
    <>
      <div role="status">
        <h3 className="font-semibold text-ink text-lead">宿舍信息导入完成</h3>
        <p className="text-small">
          成功 {updated} 行（已写入学生档案），失败 {outcomes.length - updated} 行，未变化 {unchanged} 行。
        </p>
        {grown.length > 0 && <p className="text-small">宿舍已自动扩容：{grown.join('；')}。</p>}
      </div>
      <PrecheckTable rows={rows} committed={committed} emptyText="暂无可预检数据" />
    </>
  );
}
