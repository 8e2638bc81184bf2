/*
 * Lists sync runs with their time, outcome, totals and whether they need a look, and hands a run
 * to the parent for review. Phones get a stacked list and wider screens a table, both made from
 * the same pieces: origin and review close over the props, while Outcome, Changes and Risk take
 * just the run. Nothing is written here, and the parent keeps the chosen run.
 */
import { TriangleAlert } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import { Table } from '#core/kit/Table.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { momentText } from '#core/time/moment-text.ts';
import type {
  DirectorySyncRun,
  DirectorySyncRunStatus,
  DirectorySyncSource,
  SsoProvider,
} from '../../contract/sign-on.ts';
import { platformFailureText } from '../../model/platform-failures.ts';
import { directorySyncRunNeedsReview, directorySyncRunSummary } from '../../model/school-admin-model.ts';

/**
 * A Record over the whole status type, so a status added to the contract fails to compile until it
 * has a label.
 */
const directorySyncRunStatusLabels: Record<DirectorySyncRunStatus, string> = {
  PREVIEW_READY: '待应用',
  APPLIED: '已应用',
  FAILED: '失败',
  EXPIRED: '已过期',
};
/**
 * EXPIRED has no entry, so its badge is given undefined as tone.
 */
const tones: Partial<Record<DirectorySyncRunStatus, StatusBadgeTone>> = {
  PREVIEW_READY: 'info',
  APPLIED: 'success',
  FAILED: 'danger',
};

interface SyncRunsProps {
  /**
   * Already without OIDC, which the page filters out, so the count in origin covers just the
   * providers that can be synced.
   */
  providers: readonly SsoProvider[];
  sources: readonly DirectorySyncSource[];
  runs: readonly DirectorySyncRun[];
  /**
   * True while any write on the page runs, whichever run or source it concerns.
   */
  isBusy: boolean;
  onReview: (run: DirectorySyncRun) => void;
}

export function SyncRuns({ providers, sources, runs, isBusy, onReview }: SyncRunsProps) {
  const isPhone = usePhone();
  /** Where the school has several directories, each run says whose it is. */
  const origin = ({ sourceId }: DirectorySyncRun) => {
    // A run knows its source and the source its provider, so the name takes two lookups: sourceId
    // 's2' leads to the source with id 's2', and its providerId to the provider.
    const source = sources.find(({ id }) => id === sourceId);
    // With a single provider this is false, and for a source that is not in the list it is
    // undefined. React draws nothing for either, so the run is still listed, just without a name.
    const provider = providers.length > 1 && providers.find(({ id }) => id === source?.providerId);
    return provider && <span className="block font-normal text-ink-3 text-note">{provider.name}</span>;
  };
  // The phone list leaves this button out unless the run is PREVIEW_READY, while the table keeps
  // it in each row. The status test here therefore matters for the table, and isBusy for both.
  const review = (run: DirectorySyncRun) => (
    <Button
      variant="secondary"
      size="sm"
      disabled={isBusy || run.status !== 'PREVIEW_READY'}
      onClick={() => onReview(run)}
    >
      核对并应用
    </Button>
  );
  // Three cases in order: no runs, phone, table. The trigger column disappears in a narrow
  // container, and its heading and cells carry the same hiding class; change them together, or the
  // cells slide under the wrong headings.
  return (
    <Sheet>
      <SheetHead title="同步运行记录" description="仅展示服务端返回的汇总和公共错误码，不记录完整敏感资料。" />
      {runs.length === 0 ? (
        <SheetPart className="text-ink-3 text-small">尚无同步记录</SheetPart>
      ) : isPhone ? (
        <ul className="divide-y divide-line border-line border-t">
          {runs.map((run) => (
            <li key={run.id} className="grid gap-1 px-4 py-3 text-small">
              <div className="flex items-start justify-between gap-3">
                <span className="font-semibold text-body text-ink">
                  {momentText(run.createdAt)}
                  {origin(run)}
                </span>
                <Outcome run={run} />
              </div>
              <Changes run={run} />
              <div className="flex items-center justify-between gap-3">
                <Risk run={run} />
                {run.status === 'PREVIEW_READY' && review(run)}
              </div>
            </li>
          ))}
        </ul>
      ) : (
        <Table scroll>
          <thead>
            <tr>
              <th>时间</th>
              <th className="not-print:@max-[800px]:hidden">触发方式</th>
              <th>结果</th>
              <th>变更汇总</th>
              <th>风险</th>
              <th data-number className="print:hidden">
                操作
              </th>
            </tr>
          </thead>
          <tbody>
            {runs.map((run) => (
              <tr key={run.id}>
                <td className="@min-[800px]:whitespace-nowrap break-keep">
                  {momentText(run.createdAt)}
                  {origin(run)}
                </td>
                <td className="not-print:@max-[800px]:hidden whitespace-nowrap">
                  {run.trigger === 'SCHEDULED' ? '计划任务' : '管理员手动'}
                </td>
                <td>
                  <Outcome run={run} />
                </td>
                <td className="py-1.5">
                  <Changes run={run} />
                </td>
                <td className="whitespace-nowrap">
                  <Risk run={run} />
                </td>
                <td data-number>{review(run)}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </Sheet>
  );
}

/**
 * The raw error code stands here in small type, while Changes puts the same code into words with
 * the help of errorDetail.
 */
const Outcome = ({ run: { status, errorCode } }: { run: DirectorySyncRun }) => (
  <span className="inline-flex flex-col items-start gap-0.5 max-md:items-end">
    <StatusBadge tone={tones[status]}>{directorySyncRunStatusLabels[status]}</StatusBadge>
    {errorCode && <code className="text-ink-3 text-note">{errorCode}</code>}
  </span>
);

/** Nobody watches an hourly pull: what was wrong with it stands here, for whoever can do something about it. */
const Changes = ({ run }: { run: DirectorySyncRun }) => (
  <span>
    {run.errorCode && (
      <span className="block text-ink wrap-anywhere">{platformFailureText(run.errorCode, run.errorDetail)}</span>
    )}
    <span className="block whitespace-nowrap text-ink">{directorySyncRunSummary(run)}</span>
    <span className="block text-ink-3 text-note">
      部门 {run.summary.departments} · 成员 {run.summary.members}
    </span>
  </span>
);

function Risk({ run }: { run: DirectorySyncRun }) {
  // The verdict comes from the model's directorySyncRunNeedsReview, whereas the checkbox in the
  // review dialog goes by confirmationRequired. A change to one does not by itself carry over to
  // the other.
  if (!directorySyncRunNeedsReview(run)) return <span className="text-ink-3">无额外确认</span>;
  return (
    <span className="inline-flex items-center gap-1 text-warn">
      <TriangleAlert className="size-3.5" />
      需要核对
    </span>
  );
}
