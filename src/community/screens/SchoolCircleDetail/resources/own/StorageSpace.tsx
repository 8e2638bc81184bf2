/*
 * Shows how much of the resource space is used, as text and as a bar, from the byte counts it is
 * given.
 */
import { ProgressBar } from '#core/kit/Progress.tsx';
import type { CircleResourceSpace } from '../../../../contract/circle-resources.ts';
import { resourceSize } from '../../../../model/resource-texts.ts';

export function StorageSpace({ space: { usedBytes, quotaBytes, remainingBytes } }: { space: CircleResourceSpace }) {
  // A quota of 0 is divided as 1 to avoid NaN. 30 of 40 bytes gives 75; 50 of 40 gives 125, cut to
  // 100.
  const percent = Math.min(100, Math.round((usedBytes / (quotaBytes || 1)) * 100));
  return (
    <div>
      <p className="flex justify-between gap-3 text-small">
        学校圈资源空间
        <span className="text-ink">
          {resourceSize(usedBytes)} / {resourceSize(quotaBytes)}
        </span>
      </p>
      <ProgressBar percent={percent} label="资源空间使用量" className="my-1.5" />
      <p className="text-ink-3 text-note">
        剩余 {resourceSize(remainingBytes)}；每份投稿最多 5 个附件，单个文件最大 50 MiB。
      </p>
    </div>
  );
}
