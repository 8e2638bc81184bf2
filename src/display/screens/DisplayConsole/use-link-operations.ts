import { useState } from 'react';
import { useCopied } from '#core/kit/use-copied.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { createViewerToken, revokeViewerToken } from '../../client/announcements-api.ts';
import type { useClassDisplays } from './use-class-displays.ts';

const without = (id: string) => (row: { id: string }) => row.id !== id;

const addressOf = (viewerToken: string) =>
  `${location.origin}/student/screen?${new URLSearchParams({ viewerToken }).toString()}`;

/** Making and revoking what lets a display read the class. The address of a link is known here alone, until the page is left. */
export function useLinkOperations(
  classId: string | null,
  className: string,
  displays: ReturnType<typeof useClassDisplays>,
) {
  const { isSaving: isBusy, message: error, setMessage: setError, save } = useSaving();
  const [notice, setNotice] = useState('');
  const [addresses, setAddresses] = useState<Readonly<Record<string, string>>>({});
  const [latest, setLatest] = useState('');
  const [, copyText] = useCopied();

  const operate = (steps: () => Promise<void>, failure: string) =>
    save(async () => {
      setNotice('');
      await steps();
      void displays.refresh();
    }, failure);

  return {
    isBusy,
    error,
    notice,
    setNotice,
    addresses,
    latest,
    createLink: () =>
      operate(async () => {
        if (classId === null) return;
        const { viewerToken, ...link } = await createViewerToken(classId, `${className || '班级'}大屏`, randomUuidV4());
        await displays.change(({ devices, links }) => ({ devices, links: [link, ...links.filter(without(link.id))] }));
        const address = addressOf(viewerToken);
        setAddresses((known) => ({ ...known, [link.id]: address }));
        setLatest(address);
        setNotice('大屏授权已生成。令牌只在本次显示，请立即打开或复制链接。');
      }, '生成大屏授权失败。'),
    /** Of a link or a paired display. */
    revoke: ({ id }: { id: string }) =>
      operate(async () => {
        await revokeViewerToken(id, randomUuidV4());
        await displays.change(({ devices, links }) => ({
          devices: devices.filter(without(id)),
          links: links.filter(without(id)),
        }));
        setLatest('');
        setNotice('大屏授权已撤销，已打开的大屏将在下一次轮询时停止读取。');
      }, '撤销大屏授权失败。'),
    async copy(address: string, openLabel: string) {
      const isCopied = await copyText(address);
      setNotice(isCopied ? '大屏链接已复制。' : '');
      setError(isCopied ? '' : `浏览器未允许复制，请直接点击“${openLabel}”。`);
    },
  };
}

export type LinkOperations = ReturnType<typeof useLinkOperations>;
