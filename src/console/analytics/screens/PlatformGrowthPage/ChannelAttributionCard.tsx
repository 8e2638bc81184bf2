/*
 * Shows where newly registered accounts came from, within a window of days chosen on the card
 * itself. The outer component owns the window and the request, and picks a panel for loading,
 * refusal or failure. Once the data is ready, Attribution spreads it over the figures, the channel
 * list and two campaign lists. Those parts are plain views without state, and their shares are
 * taken against the registered users of the same answer.
 */
import { RefreshCw, Waypoints } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { fetchChannelAttribution } from '../../../client/platform-api.ts';
import { formatLocalTime } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import { usePanelState } from '../../../parts/widgets/use-panel-state.ts';
import type { ChannelAttribution } from '../../contract/growth.ts';
import { registrationMethodLabels } from '../../model/channels.ts';
import { SheetFigures } from '../../parts/SheetFigures.tsx';
import { type CampaignRow, campaignRows, channelLabel, shareText } from './channel-texts.ts';

/**
 * Must contain the starting value of days, 30, or the select would have no option to match it.
 */
const WINDOWS = [7, 30, 90];
/**
 * Limit for each of the two campaign lists, not for both together.
 */
const MOST_CAMPAIGNS = 8;

/**
 * Has no time zone set, so the day follows the zone of the reader's browser.
 */
const date = new Intl.DateTimeFormat('zh-CN');

/** How new teachers came. It loads by itself and follows its own window. */
export function ChannelAttributionCard() {
  // The select hands back its value as a string, so the handler turns it into a number before it
  // is stored and sent.
  const [days, setDays] = useState(30);
  // Days is the only thing the request depends on. A refused request, 401 or 403, is listed apart
  // from other failures because trying again would not help: its panel has no retry button,
  // whereas the error panel has one.
  const { state, reload } = usePanelState((signal) => fetchChannelAttribution(days, signal), [days], {
    forbidden: [401, 403],
    fallback: '渠道归因数据暂时无法读取。',
  });
  // Pauses the refresh button and spins its icon while a request is under way.
  const isLoading = state.kind === 'loading';

  return (
    <Sheet>
      <SheetHead
        icon={<Waypoints aria-hidden="true" />}
        title="注册来源与活动归因"
        description="按注册时间统计首获客来源；注册方式单独列示，历史缺少来源的账号保留为未知。"
      >
        <Select
          small
          aria-label="注册时间窗口"
          value={days}
          onChange={(event) => setDays(Number(event.target.value))}
          className="w-36"
        >
          {WINDOWS.map((value) => (
            <option key={value} value={value}>
              近 {value} 天注册
            </option>
          ))}
        </Select>
        <IconButton label="刷新注册来源" variant="secondary" size="icon-sm" paused={isLoading} onClick={reload}>
          <RefreshCw className={classNames(isLoading && 'animate-spin')} />
        </IconButton>
      </SheetHead>
      {state.kind === 'ready' ? (
        <Attribution attribution={state.data} />
      ) : (
        <SheetPart>
          {state.kind === 'loading' ? (
            <StatusPanel
              tone="loading"
              title="正在汇总注册来源"
              description="正在对齐注册 cohort、注册方式与首获客渠道。"
            />
          ) : state.kind === 'forbidden' ? (
            <StatusPanel
              tone="permission"
              title="无权查看注册来源"
              description="请确认当前账号具有平台数据查看权限。"
            />
          ) : (
            <StatusPanel
              tone="error"
              title="注册来源暂时无法读取"
              description={state.message}
              action={
                <Button variant="secondary" onClick={reload}>
                  重试
                </Button>
              }
            />
          )}
        </SheetPart>
      )}
    </Sheet>
  );
}

/**
 * Draws one finished answer. Attributed and unknown accounts show their share of the registered
 * ones; the referral figure carries a note instead, since a referral mark is not the same as a
 * claimed invitation.
 */
function Attribution({ attribution }: { attribution: ChannelAttribution }) {
  const { registeredUsers, attributedUsers, unknownUsers, referralAttributedUsers } = attribution;
  // The footer names the window the answer was made for, not the one in the select. A missing
  // collection start shows as a dash rather than as an invalid date.
  const { windowDays, collectionStartedAt, generatedAt } = attribution;
  return (
    <>
      <SheetFigures>
        <Figure label="注册账号" value={countText(registeredUsers)} />
        <Figure label="可归因来源" value={countText(attributedUsers)}>
          {shareText(attributedUsers, registeredUsers)}
        </Figure>
        <Figure label="未知来源" value={countText(unknownUsers)}>
          {shareText(unknownUsers, registeredUsers)}
        </Figure>
        <Figure label="有推荐标记" value={countText(referralAttributedUsers)}>
          未等同于已认领
        </Figure>
      </SheetFigures>
      <div className="grid border-line border-t xl:grid-cols-[2fr_1fr_1fr]">
        <ChannelList attribution={attribution} />
        <CampaignList
          title="首触活动"
          text="注册 cohort 中记录到的首触活动标识。"
          rows={campaignRows(attribution.firstTouchCampaigns)}
          emptyLabel="暂无可识别的首触活动标识。"
        />
        <CampaignList
          title="最近活动触达"
          text="每个账号只保留最近一次带标记的访问，不代表完整触达次数。"
          rows={campaignRows(attribution.latestCampaignTouches)}
          emptyLabel="尚无近期活动触达记录。"
        />
      </div>
      <p className="border-line border-t px-5 py-3 text-ink-3 text-note max-md:px-4">
        窗口：注册时间近 {windowDays} 天 · 首触采集开始于{' '}
        {collectionStartedAt ? date.format(new Date(collectionStartedAt)) : '—'} · 更新时间{' '}
        {formatLocalTime(generatedAt)}。推荐标记与实际邀请认领分开统计。
      </p>
    </>
  );
}

/**
 * Lists the channels that brought somebody, with a bar for the share of registered users. 50 of
 * 200 gives 25%; 1 of 400 would be 0.25% and is raised to 1%, so that a small channel stays
 * visible. With no registered users the width is 0, which avoids a division by zero. Unknown
 * sources get a colour of their own. Registration methods without users are left out, a method
 * without a label shows its code, and if none remains the joined text is empty and the fallback
 * wording appears.
 */
function ChannelList({ attribution: { channels, registeredUsers } }: { attribution: ChannelAttribution }) {
  return (
    <section aria-label="首获客渠道" className="min-w-0 px-5 py-4 max-md:px-4">
      <h3 className="font-semibold text-ink text-small">首获客渠道</h3>
      <ul className="mt-2 flex flex-col gap-3">
        {channels
          .filter(({ users }) => users > 0)
          .map(({ key, label, users, registrationMethods }) => (
            <li key={key} className="grid grid-cols-[5rem_1fr_auto] items-center gap-x-3">
              <span className="truncate text-ink">{channelLabel(key, label)}</span>
              <span aria-hidden="true" className="h-1.5 overflow-hidden rounded-full bg-sunken">
                <span
                  className={classNames('block h-full rounded-full', key === 'UNKNOWN' ? 'bg-chart-8' : 'bg-chart-1')}
                  style={{ width: `${registeredUsers > 0 ? Math.max(1, (users / registeredUsers) * 100) : 0}%` }}
                />
              </span>
              <span className="min-w-24 text-right text-ink-2 text-small">
                <span className="text-ink">{countText(users)}</span> · {shareText(users, registeredUsers)}
              </span>
              <span className="col-start-2 col-end-4 text-ink-3 text-note">
                {registrationMethods
                  .filter((method) => method.users > 0)
                  .map((method) => `${registrationMethodLabels[method.method] ?? method.method} ${method.users}`)
                  .join(' · ') || '暂无注册方式明细'}
              </span>
            </li>
          ))}
      </ul>
      {registeredUsers === 0 ? (
        <p className="py-6 text-center text-ink-3 text-small">所选注册窗口内没有已注册账号。</p>
      ) : null}
    </section>
  );
}

/**
 * Used for first-touch and latest campaigns alike, which differ only in texts and rows. It takes
 * the first eight rows in the order given, so the caller has to put the important ones first; of
 * 12 rows, four are not drawn, and nothing on the card says so. Long names are cut to fit, with
 * the full name in the title attribute.
 */
function CampaignList({
  title,
  text,
  rows,
  emptyLabel,
}: {
  title: string;
  text: string;
  rows: CampaignRow[];
  emptyLabel: string;
}) {
  return (
    <section
      aria-label={title}
      className="min-w-0 border-line-strong border-dashed px-5 py-4 max-xl:border-t max-md:px-4 xl:border-l"
    >
      <h3 className="font-semibold text-ink text-small">{title}</h3>
      <p className="text-note">{text}</p>
      {rows.length === 0 ? (
        <p className="py-6 text-center text-ink-3 text-small">{emptyLabel}</p>
      ) : (
        <ul className="mt-1 divide-y divide-line">
          {rows.slice(0, MOST_CAMPAIGNS).map(({ key, name, users }) => (
            <li key={key} className="flex justify-between gap-3 py-2">
              <span title={name} className="truncate">
                {name}
              </span>
              <span className="text-ink">{countText(users)}</span>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
