/*
 * Shows the key figures of the invitation window in a grid of three columns, taken from the
 * summary of the overview alone. Counts are worded here, while rates go through Rate, so that a
 * rate without enough data reads the same as elsewhere on the page. Nothing is fetched or kept
 * here.
 */
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import type { InvitationOverview, InvitationRate } from '../../contract/referrals.ts';
import { countText } from '../../model/people-texts.ts';
import { rateText } from './invitation-texts.ts';

export function InvitationFigures({ summary }: { summary: InvitationOverview['summary'] }) {
  // A null average shows as a dash, while a real one keeps two decimals, so 1.5 reads 1.50.
  const { averageEffectivePerInviter: average, thirtyDaySecondSpread: spread } = summary;
  return (
    <section aria-label="邀请关键指标">
      <FigureGrid columns={3}>
        <Figure label="有效邀请" value={countText(summary.effective)}>
          窗口内认领 {summary.claimed}
        </Figure>
        <Rate label="有效转化率" rate={summary.effectiveConversion} hint="认领 → 绑定 / 付费" />
        <Figure label="活跃邀请人" value={countText(summary.activeInviters)}>
          平均 {average === null ? '—' : average.toFixed(2)} 个有效邀请
        </Figure>
        <Rate label="首次教学动作" rate={summary.firstTeachingAction} hint="有效邀请用户 cohort" />
        <Rate
          label="30 天二次裂变"
          rate={spread}
          hint={spread.observing === 0 ? '满 30 天 cohort' : `观察中 ${spread.observing}`}
        />
        <Rate
          label="病毒注册贡献"
          rate={summary.viralRegistrationContribution}
          hint={`窗口注册 ${summary.viralRegistrationContribution.denominator}`}
        />
      </FigureGrid>
    </section>
  );
}

function Rate({ label, rate, hint }: { label: string; rate: InvitationRate; hint: string }) {
  // A null rate yields a sentence instead of a number, so it gets text classes of its own below.
  const text = rateText(rate);
  return (
    <Figure label={label} value={rate.value === null ? <span className="text-ink-3 text-lead">{text}</span> : text}>
      {hint}
    </Figure>
  );
}
