import { Check } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { phoneActionBar } from '#core/kit/PageShell.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { isBusy } from '../../../model/seating-draft.ts';
import { useGeneration } from '../page/use-generation.ts';
import { usePlanSaving } from '../page/use-plan-saving.ts';
import { useShownPlan } from '../page/use-shown-plan.ts';
import { useVersions } from '../page/use-versions.ts';
import { ViewActions } from '../page/ViewActions.tsx';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const BLOCKER_ID = 'seating-save-blocker';

/** What is shown, and what becomes of it. */
export function VersionBar({ tools }: { tools?: ReactNode }) {
  const { draft, mayApply } = useSeatingWorkbench();
  const { label, status, currentVersion } = useShownPlan();
  const { blockedReason } = usePlanSaving();
  const isDraft = !draft.viewingSaved;
  const heading = useRef<HTMLHeadingElement>(null);

  // The buttons change with what is shown. The keyboard goes on from here when it stood on one that is gone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: when something else is shown
  useEffect(() => {
    if (draft.touched && document.activeElement === document.body) heading.current?.focus({ preventScroll: true });
  }, [isDraft]);

  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-3 px-5 py-3 max-md:px-4">
      <div className="min-w-0 flex-1 max-md:min-w-50">
        <h2
          ref={heading}
          tabIndex={-1}
          className="flex items-center gap-2 font-semibold text-ink text-lead outline-none"
        >
          {label}
          {isDraft && currentVersion !== null && <StatusBadge>当前 v{currentVersion}</StatusBadge>}
        </h2>
        {!mayApply ? (
          <p className="text-small text-warn">
            只有班主任或学校管理员可以更改班级的座位表。你可以查看、试排和打印，草稿不能应用到班级。
          </p>
        ) : blockedReason ? (
          <p id={BLOCKER_ID} role="status" className="text-small text-warn">
            {blockedReason}
          </p>
        ) : (
          <p className={classNames('text-small', isDraft && 'text-warn')}>{status}</p>
        )}
      </div>
      {tools}
      <ViewActions />
      {isDraft && (
        <div data-desktop-page-actions className={classNames('flex gap-2', phoneActionBar)}>
          <DraftActions />
        </div>
      )}
    </div>
  );
}

/** 生成座位, 保存并应用 */
export function DraftActions() {
  const { draft, mayApply } = useSeatingWorkbench();
  const { blockedReason, canSave, save } = usePlanSaving();
  const { generate } = useGeneration();
  const isSaving = draft.save.kind === 'saving';
  return (
    <>
      <Button
        variant="secondary"
        loading={isBusy(draft) && !isSaving}
        loadingText="正在生成…"
        disabled={isSaving}
        onClick={() => void generate()}
      >
        生成座位
      </Button>
      {mayApply && (
        <Button
          loading={isSaving}
          loadingText="正在保存…"
          disabled={!canSave}
          aria-describedby={blockedReason ? BLOCKER_ID : undefined}
          onClick={save}
        >
          保存并应用
        </Button>
      )}
    </>
  );
}

/** What came of saving. */
export function SaveOutcome() {
  const { draft } = useSeatingWorkbench();
  const { reloadCurrentPlan } = useVersions();
  const { save } = draft;
  if (save.kind === 'success') {
    return (
      <p role="status" className="flex items-center gap-1.5 px-5 pb-3 text-good text-small max-md:px-4">
        <Check aria-hidden />
        {save.message}
      </p>
    );
  }
  if (save.kind !== 'error') return null;
  const { tone, title, description } = describeServiceError(save, '座位快照保存失败。');
  return (
    <StatusPanel
      compact
      tone={tone}
      title={title}
      description={description}
      className="mx-5 mb-3 max-md:mx-4"
      action={
        save.status === 409 && (
          <Button variant="secondary" size="sm" onClick={reloadCurrentPlan}>
            重新读取当前版本
          </Button>
        )
      }
    />
  );
}
