/*
 * Shows how good the invitations are: payment and activation as rates, the number of groups that
 * share an IP, and a note on claims without an exact time. It words what the overview brings and
 * computes nothing.
 */
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import type { InvitationOverview } from '../../contract/referrals.ts';
import { rateText } from './invitation-texts.ts';

/**
 * The page spreads the whole overview into this component; only these two parts are read.
 */
export function InvitationQuality({ summary, dataCoverage }: Pick<InvitationOverview, 'summary' | 'dataCoverage'>) {
  // The note on these claims appears from one upwards; at zero nothing is drawn.
  const { historicalClaimsWithoutTimestamp: unknown } = dataCoverage;
  return (
    <Sheet>
      <SheetHead title="裂变质量" />
      <SheetPart className="text-small">
        <Facts>
          <Fact label="首次付费（满 30 天）">{rateText(summary.thirtyDayFirstPaid)}</Fact>
          <Fact label="受邀用户激活">{rateText(summary.invitedActivation)}</Fact>
          <Fact label="可能同单位 IP 组">{summary.possibleOrganizationClusters}</Fact>
        </Facts>
        <p className="mt-3 text-ink-3 text-note">
          相同 IP 可能来自同一单位或共享网络，仅展示为人工复核线索，不会自动扣除有效邀请。
        </p>
        {unknown > 0 ? (
          <p className="mt-1 text-ink-3 text-note">历史 {unknown} 条认领缺少精确时间，已从时间趋势中标为未采集。</p>
        ) : null}
      </SheetPart>
    </Sheet>
  );
}
