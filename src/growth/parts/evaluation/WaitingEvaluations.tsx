import { TriangleAlert } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { discardGivenUp, type EvaluationQueueItem, isGivenUp, retryGivenUp } from './evaluation-queue.ts';

/** What has not reached the service yet: of these students, and what was refused too often of any class. */
export function WaitingEvaluations({
  waiting,
  queue,
}: {
  waiting: readonly EvaluationQueueItem[];
  queue: readonly EvaluationQueueItem[];
}) {
  const givenUp = queue.filter(isGivenUp).length;
  return (
    <>
      {/* On a good line it is over before it could be read. */}
      {waiting.length > 0 && (
        <p className="flex animate-[kit-absent_1ms_0.8s_backwards] items-center gap-2 text-small">
          <Spinner className="size-4 text-primary" />
          待上传点评 {waiting.length} 条，正在后台同步…
        </p>
      )}
      {givenUp > 0 && (
        <div className="flex items-center gap-2 text-small text-warn">
          <TriangleAlert />
          <span className="mr-auto">{givenUp} 条点评多次上传失败，已停止重试</span>
          <Button variant="secondary" size="sm" onClick={retryGivenUp}>
            重试
          </Button>
          <ConfirmButton variant="danger" size="sm" confirmText="确认放弃？" onConfirm={discardGivenUp}>
            放弃
          </ConfirmButton>
        </div>
      )}
    </>
  );
}
