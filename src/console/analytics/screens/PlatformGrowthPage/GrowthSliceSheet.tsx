/*
 * Shows one slice in a drawer: its metrics, then the state of its list or the list itself, then a
 * note. A null slice means closed. The metrics do not wait for the list, so a day can be read
 * while its people are still loading or after that has failed.
 */
import { useRef } from 'react';
import { Drawer } from '#core/kit/Drawer.tsx';
import { DetailMetricTiles, DetailRowList } from '../../../parts/widgets/detail-contents.tsx';
import type { GrowthSlice } from './growth-slices.ts';

export function GrowthSliceSheet({ slice, onClose }: { slice: GrowthSlice | null; onClose: () => void }) {
  // While it closes, it shows what it showed.
  const latest = useRef(slice);
  // Written while rendering, not in an effect, so a new slice is visible in the very same pass. A
  // null leaves the last one in place; before the first slice there is none, and the drawer's body
  // stays empty.
  if (slice) latest.current = slice;
  const shown = latest.current;
  return (
    <Drawer
      open={slice !== null}
      wide
      title={<span className="wrap-anywhere">{shown?.title}</span>}
      description={shown?.description}
      onClose={onClose}
    >
      {shown ? (
        <>
          <DetailMetricTiles items={shown.metrics} />
          {shown.listState === 'loading' ? (
            <p role="status" className="py-6 text-center text-ink-3 text-small">
              正在读取具体用户列表…
            </p>
          ) : null}
          {shown.listState === 'error' ? (
            <p role="alert" className="py-6 text-center text-bad text-small">
              用户列表暂时无法读取，请稍后重试。
            </p>
          ) : null}
          {shown.list ? <DetailRowList {...shown.list} /> : null}
          {shown.note ? <p className="mt-5 border-line border-t pt-3 text-ink-3 text-note">{shown.note}</p> : null}
        </>
      ) : null}
    </Drawer>
  );
}
