import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Drawer } from '#core/kit/Drawer.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { addCalendarDays } from '#core/time/school-dates.ts';
import { useToday } from '#core/time/use-today.ts';
import { type CalendarSubscription, CHINA_WORKDAY, type HolidayFeed } from '#shell/calendar/contract.ts';

/** Without an address the calendar that comes with the workbench is read. */
const DEFAULT_FEED_URL = '';
const DEFAULT_AUTHORITY_URL = 'https://www.gov.cn/';

const successTime = new Intl.DateTimeFormat('zh-CN', {
  dateStyle: 'medium',
  timeStyle: 'short',
  timeZone: 'Asia/Shanghai',
});

/** So long before the last known holiday it is said that no other follows. */
const WARNED_DAYS = 92;

const endsSoon = ({ lastHoliday }: CalendarSubscription, today: string) =>
  !lastHoliday || lastHoliday < addCalendarDays(today, WARNED_DAYS);

const endText = ({ lastHoliday }: CalendarSubscription, today: string) =>
  `${lastHoliday && lastHoliday >= today ? `节假日只到 ${lastHoliday}，之后` : '节假日数据已用完，今后'}的放假日不会标出。请更新工作台，或订阅新的节假日日历。`;

export function CalendarSettingsSheet({
  open,
  canChange,
  subscription,
  isSaving,
  message,
  onSave,
  onSync,
  onClose,
  children,
}: {
  open: boolean;
  /** Whether the subscription is hers to change; it is the school's. */
  canChange: boolean;
  subscription: CalendarSubscription | undefined;
  isSaving: boolean;
  message: string;
  onSave: (feed: HolidayFeed) => void;
  onSync: () => void;
  onClose: () => void;
  /** The choice of sources. */
  children: ReactNode;
}) {
  const [feedUrl, setFeedUrl] = useState(DEFAULT_FEED_URL);
  const [authorityUrl, setAuthorityUrl] = useState(DEFAULT_AUTHORITY_URL);
  const { status = '未配置', lastSuccessAt = null } = subscription ?? {};
  const today = useToday();
  return (
    <Drawer
      open={open}
      busy={isSaving}
      onClose={onClose}
      title="日历总设置"
      description="选择工作台显示来源，并管理法定节假日订阅。"
    >
      <div className="flex flex-col gap-5">
        {children}
        <section className="flex flex-col gap-3 border-line border-t pt-4">
          <div>
            <h3 className="font-semibold text-ink text-small">法定节假日订阅</h3>
            <p className="text-ink-3 text-note">订阅源只读同步；失败时保留上次成功快照。</p>
          </div>
          {canChange ? (
            <>
              <Field label="ICS 地址">
                <TextInput
                  type="url"
                  value={feedUrl}
                  placeholder="留空时使用工作台自带的节假日"
                  onChange={(event) => setFeedUrl(event.target.value)}
                />
              </Field>
              <Field label="权威公告">
                <TextInput type="url" value={authorityUrl} onChange={(event) => setAuthorityUrl(event.target.value)} />
              </Field>
            </>
          ) : null}
          <p className="text-small">
            当前状态：{status}
            {lastSuccessAt ? ` · 最近成功 ${successTime.format(new Date(lastSuccessAt))}` : null}
          </p>
          {subscription && endsSoon(subscription, today) ? (
            <p className="text-small text-warn">{endText(subscription, today)}</p>
          ) : null}
          {message ? (
            <p role="alert" className="text-bad text-small">
              {message}
            </p>
          ) : null}
          {canChange ? (
            <div className="flex flex-wrap gap-2">
              <Button
                disabled={isSaving}
                onClick={() => onSave({ providerKey: CHINA_WORKDAY, feedUrl, authorityUrl, enabled: true })}
              >
                保存订阅
              </Button>
              <Button variant="secondary" disabled={isSaving || !subscription} onClick={onSync}>
                立即同步
              </Button>
            </div>
          ) : null}
        </section>
      </div>
    </Drawer>
  );
}
