/*
 * Shows one user's account and latest IP observation in a drawer. LocationUserSheet remembers the
 * last user in `shown`, so that the drawer still has content while it closes, and gives each
 * opening a new key. OpenSheet reads the user and shows a loading text, an error text or the
 * Detail.
 */
import { useState } from 'react';
import { Drawer } from '#core/kit/Drawer.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { fetchLocationUser } from '../../../../client/platform-api.ts';
import { formatShortLocalTime } from '../../../../model/formats.ts';
import { DetailMetricTiles } from '../../../../parts/widgets/detail-contents.tsx';
import { usePanelState } from '../../../../parts/widgets/use-panel-state.ts';
import type { LocationUserDetail } from '../../../contract/locations.ts';
import { ipSourceLabel, placeDetail } from './location-texts.ts';

/** One teacher's account and her latest place; null: it is closed. */
export function LocationUserSheet({ userId, onClose }: { userId: number | null; onClose: () => void }) {
  // While the sheet slides away it still shows her; chosen again, she is read anew.
  const [shown, setShown] = useState({ userId, isOpen: userId !== null, times: 0 });
  // Sets state during render, so React renders again before it goes on to the children; each
  // condition must turn false after its update, or this would loop. Opening user 7 gives times 1,
  // closing keeps 7 and times 1, and opening 7 again gives times 2.
  if (userId !== null && (userId !== shown.userId || !shown.isOpen)) {
    setShown({ userId, isOpen: true, times: shown.times + 1 });
  } else if (userId === null && shown.isOpen) setShown({ ...shown, isOpen: false });
  // Closing leaves the key as it was, so the same instance keeps its data and merely gets isOpen
  // false. A new key discards the instance and its data.
  return shown.userId === null ? null : (
    <OpenSheet key={shown.times} userId={shown.userId} isOpen={userId !== null} onClose={onClose} />
  );
}

function OpenSheet({ userId, isOpen, onClose }: { userId: number; isOpen: boolean; onClose: () => void }) {
  // Another user always brings another key, so one instance never goes from one user to the next.
  const { state } = usePanelState((signal) => fetchLocationUser(userId, signal), [userId]);
  return (
    <Drawer
      open={isOpen}
      wide
      title={state.kind === 'ready' ? state.data.displayName : '用户详情'}
      description="查看账号信息与最近一次服务端 IP 观测。"
      onClose={onClose}
    >
      {state.kind === 'ready' ? (
        <Detail detail={state.data} />
      ) : state.kind === 'loading' ? (
        <p role="status" className="py-6 text-center text-ink-3 text-small">
          正在读取用户详情…
        </p>
      ) : (
        <p role="alert" className="py-6 text-center text-bad text-small">
          用户详情暂时无法读取，请稍后重试。
        </p>
      )}
    </Drawer>
  );
}

/**
 * The account tiles appear also for a user without an observation. A status other than 'active' is
 * shown as it stands.
 */
function Detail({ detail: { email, status, createdAt, location } }: { detail: LocationUserDetail }) {
  return (
    <>
      <DetailMetricTiles
        items={[
          { label: '账号', value: email },
          { label: '状态', value: status === 'active' ? '正常' : status },
          { label: '注册时间', value: formatShortLocalTime(createdAt) },
        ]}
      />
      <section className="mt-5">
        <h3 className="font-semibold text-ink text-small">最近 IP 观测</h3>
        {location ? (
          <Facts>
            <Fact label="IP 地址">
              <span className="wrap-anywhere font-mono text-small">{location.ip}</span>
            </Fact>
            <Fact label="地域">{placeDetail(location)}</Fact>
            <Fact label="来源">{ipSourceLabel(location.source, true)}</Fact>
            <Fact label="观测时间">{formatShortLocalTime(location.observedAt)}</Fact>
          </Facts>
        ) : (
          <p className="py-6 text-center text-ink-3 text-small">该用户暂未采集到公网 IP 观测。</p>
        )}
      </section>
    </>
  );
}
