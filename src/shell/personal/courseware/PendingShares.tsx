/*
 * Lists the files that the Android app still holds and lets the user send each again. The shares
 * come from the plugin through a query, apart from the courseware list, so a finished upload has
 * to refresh both. Two signals from outside also lead to a new read: the window event after an
 * upload attempt, and the plugin's notice that a share arrived. Without the plugin or without
 * shares nothing is shown.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { transferSize } from '#core/files/file-size.ts';
import { Button } from '#core/kit/Button.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastWarning } from '#core/toasts.tsx';
import {
  type AndroidSharePlugin,
  androidShareUploadEvent,
  getAndroidSharePlugin,
  type PendingShare,
} from './android-share.ts';
import { coursewareErrorMessage } from './courseware-client.ts';
import { uploadShare } from './upload-shares.ts';
import { useReadCourseware } from './use-courseware.ts';

/**
 * Checks the answer of the app at run time, since its version may differ from the types. Anything
 * but an array counts as no shares, and anything but `true` as an app without account support,
 * which disables the buttons.
 */
async function readShares(plugin: AndroidSharePlugin) {
  const { items, accountContextSupported } = await plugin.getPendingShares();
  return { shares: Array.isArray(items) ? items : [], isSupported: accountContextSupported === true };
}

/** Files that were shared into the Android app and still wait on the phone. */
export function PendingShares() {
  // The function is passed, not called, so React runs it once on mounting and the plugin stays the
  // same object afterwards. The split into two components lets `SharesOfPhone` rely on having one.
  const [plugin] = useState(getAndroidSharePlugin);
  return plugin ? <SharesOfPhone plugin={plugin} /> : null;
}

function SharesOfPhone({ plugin }: { plugin: AndroidSharePlugin }) {
  const { data, refetch } = useQuery({ queryKey: ['android-shares'], queryFn: () => readShares(plugin) });
  const readCourseware = useReadCourseware();
  const { isSaving, save } = useSaving({ wordsFor: coursewareErrorMessage, say: toastWarning });
  // Tells which share is being sent, as `isSaving` is one flag for all of them.
  const [sentId, setSentId] = useState('');

  // Has no dependency list on purpose of freshness: the listener is replaced after each render and
  // so calls the current `refetch` and `readCourseware`.
  useEffect(() => {
    const readBoth = () => {
      void refetch();
      readCourseware();
    };
    window.addEventListener(androidShareUploadEvent, readBoth);
    return () => window.removeEventListener(androidShareUploadEvent, readBoth);
  });

  // `addListener` is optional and gives its handle by a promise. Cleaning up therefore waits for
  // the handle before removing it, even when the component is gone by then.
  useEffect(() => {
    const subscription = plugin.addListener?.('shareReceived', () => void refetch());
    return () => void subscription?.then((handle) => handle.remove()).catch(() => {});
  }, [plugin, refetch]);

  // If `uploadShare` throws, neither list is read again and `save` reports it, in the error's own
  // words where it has some, otherwise in those given here.
  const upload = (share: PendingShare) =>
    save(async () => {
      setSentId(share.id);
      await uploadShare(plugin, share);
      void refetch();
      readCourseware();
    }, '课件上传失败，请稍后重试');

  // Also covers the time before the first answer and a first read that failed: there is no data in
  // either case.
  if (!data || data.shares.length === 0) return null;
  return (
    <SheetPart className="mb-4 border-b">
      <div className="flex flex-wrap items-baseline justify-between gap-x-3">
        <h3 className="font-semibold text-ink text-small">待上传的分享文件</h3>
        <span className="text-ink-3 text-note">来自 Android 分享</span>
      </div>
      <ul className="my-2 divide-y divide-line">
        {data.shares.map((share) => (
          <li key={share.id} className="flex items-center gap-3 py-2">
            <span className="min-w-0 flex-1 break-words text-ink text-small">
              {share.name}
              <span className="ml-2 text-ink-3 text-note">{transferSize(share.size)}</span>
            </span>
            <Button
              variant="secondary"
              size="sm"
              disabled={!data.isSupported}
              loading={isSaving && sentId === share.id}
              loadingText="上传中…"
              onClick={() => upload(share)}
            >
              {data.isSupported ? '重试上传' : '请先更新 App'}
            </Button>
          </li>
        ))}
      </ul>
      <p className="text-ink-3 text-note">
        {data.isSupported
          ? '登录失效、网络中断或空间不足时文件会暂存于本机，上传成功后自动清理。'
          : '当前 Android 应用不支持账号隔离上传；更新应用后，待上传文件会继续保留在本机。'}
      </p>
    </SheetPart>
  );
}
