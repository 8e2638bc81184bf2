/*
 * Sets the funnel analysis in a page shell with its own title and a note on unfinished observation
 * windows. It keeps no state and reads no data itself; the funnel page is rendered without props.
 */
import { PageShell } from '#core/kit/PageShell.tsx';
import PlatformFunnelAnalysisPage from '../PlatformFunnelAnalysisPage/PlatformFunnelAnalysisPage.tsx';

export default function PlatformTopicsPage() {
  return (
    <PageShell
      title="专题分析"
      description="按激活、教学采用、留存和商业转化组织真实漏斗。专题结果沿用成熟 cohort、有效教学事件和现有平台权限，不把页面访问冒充业务成功。"
    >
      <p
        role="note"
        aria-label="专题分析说明"
        className="rounded-sheet border border-line bg-sunken px-4 py-2.5 text-small max-md:mx-4"
      >
        每个专题都显示数据采集起点、成熟窗口和观察中用户。观察窗口未完成时只展示事实，不补零、不推断最终转化率。
      </p>
      <PlatformFunnelAnalysisPage />
    </PageShell>
  );
}
