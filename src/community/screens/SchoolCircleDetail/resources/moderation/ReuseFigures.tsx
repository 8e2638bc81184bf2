/*
 * Shows how often members' shared files were fully transferred to others, over the last 7 and the
 * last 30 days. Each period is a Window of its own that loads its figures separately, so one can
 * appear or fail without the other.
 */
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { useLoad } from '#core/request/load.tsx';
import { getCircleResourceReuseMetrics } from '../../../../client/circle-resources.ts';

/** How far what members share has helped others. */
export function ReuseFigures({ circleId }: { circleId: string }) {
  return (
    <Sheet aria-label="校内资源复用概览">
      <SheetHead
        title="他人贡献复用"
        description="仅统计服务端向非作者成员完整发送投稿附件的传输；本人下载、点击和中断传输不算复用，也不代表设备已保存或文件已用于教学。"
      />
      <div className="grid divide-line-strong border-line border-t max-md:divide-y md:grid-cols-2 md:divide-x [&>*]:border-dashed">
        <Window circleId={circleId} days={7} />
        <Window circleId={circleId} days={30} />
      </div>
    </Sheet>
  );
}

/**
 * Takes only the two periods named in the type.
 */
function Window({ circleId, days }: { circleId: string; days: 7 | 30 }) {
  // Circle and period are both part of the key, which keeps the 7-day and 30-day answers apart.
  // The signal lets the request be aborted.
  const load = useLoad(['circle-reuse', circleId, days], (signal) =>
    getCircleResourceReuseMetrics(circleId, days, signal),
  );
  const { data } = load;
  // Figures at hand are shown even during another fetch. Without any, isFetching tells "still
  // reading" from "not available".
  return (
    <div className="px-5 py-3 max-md:px-4">
      <h3 className="text-small">近 {days} 天</h3>
      {data ? (
        <>
          <p className="text-ink">
            <span className="font-semibold text-figure">{data.contributionsReused}</span> 份投稿发生非作者完整传输
          </p>
          <p className="text-note">
            {data.otherMemberRecipients} 位接收教师 · {data.contributorsReused} 位贡献教师 · {data.otherMemberCompleted}{' '}
            次完整传输
          </p>
          <p className="text-ink-3 text-note">
            {data.transferInterrupted} 次中断，{data.transferFailed} 次失败；采集起点{' '}
            {data.collectionStartedAt ? new Date(data.collectionStartedAt).toLocaleString('zh-CN') : '尚无记录'}
          </p>
        </>
      ) : (
        <p className="text-ink-3">{load.isFetching ? '正在读取统计…' : '统计暂不可用，请稍后刷新。'}</p>
      )}
    </div>
  );
}
