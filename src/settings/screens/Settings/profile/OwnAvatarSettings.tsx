/*
 * Shows the teacher's picture as a button that opens a small menu to replace or download it. Two
 * sources compete: a picture kept in this browser, held in `own`, wins over the address that the
 * account stores. Drawing a new face saves an address through `changes` and then drops the
 * browser's picture, while choosing a file writes to the browser alone and leaves the account
 * untouched. Both paths end in `show`, which refreshes this component and the session's readers.
 * Messages travel through `changes.status`, which the surrounding panel shows too.
 */
import { Download, Shuffle } from 'lucide-react';
import { useState } from 'react';
import { AvatarAction, AvatarFileAction } from '#core/avatars/AvatarActions.tsx';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { avatarServiceUrl, faceAddress } from '#core/avatars/avatar-addresses.ts';
import { avatarInitial } from '#core/avatars/avatar-choice.ts';
import { clearCustomAvatar, readCustomAvatar, saveCustomAvatar } from '#core/avatars/custom-avatar.ts';
import { saveAvatar } from '#core/avatars/save-avatar.ts';
import { Popover } from '#core/kit/Popover.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import type { useProfileChanges } from './use-profile-changes.ts';

/** Her picture: a drawn one that the account keeps, or one of her own, which stays in this browser. */
export function OwnAvatarSettings({ name, changes }: { name: string; changes: ReturnType<typeof useProfileChanges> }) {
  const { session, updateSessionProfile } = useSession();
  // Names whose browser picture is read, saved or cleared; without a session it is empty, and
  // those calls get that empty value.
  const ownerId = session && sessionOwnerId(session);
  const seed = session?.id ?? session?.email ?? 'kelvo-profile';
  // The function form reads the stored picture once, at mount, instead of on each render; later
  // changes arrive through `show`.
  const [own, setOwn] = useState(() => readCustomAvatar(ownerId));
  const { isSaving, save } = useSaving();
  const picture = (
    <AvatarImage
      src={own ?? session?.avatarUrl}
      seed={seed}
      gender={session?.gender}
      fallback={avatarInitial(name)}
      alt=""
      className="size-14"
    />
  );

  // Call it after the stored picture has changed, since it updates what is displayed and stores
  // nothing.
  function show(next: string | undefined) {
    setOwn(next);
    updateSessionProfile({}); // so that the frame looks again, too
  }

  function drawNewFace() {
    // Time plus a random tail keeps two draws apart even within one millisecond. `slice(2, 8)`
    // drops the leading "0." and keeps up to six characters: 0.5 is "0.i" in base 36, so its tail
    // is "i".
    const newSeed = `${ownerId ?? 'kelvo-profile'}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
    return changes.saveAvatar(avatarServiceUrl(newSeed, session?.gender), () => {
      // There is no other copy of her own picture: it goes once the new one is stored.
      clearCustomAvatar(ownerId);
      show(undefined);
    });
  }

  async function takeOwnPicture(file: File, close: () => void) {
    // A failed read becomes null, so it meets the same refusal as a file that is no image.
    const address = await readAsAddress(file).catch(() => null);
    // A data address starts with the file's type: "data:image/png;…" passes,
    // "data:application/pdf;…" is refused.
    if (!address?.startsWith('data:image/')) return changes.setStatus('头像读取失败，请换一张图片重试');
    if (!saveCustomAvatar(ownerId, address)) {
      return changes.setStatus('当前浏览器放不下这张图片，请换一张小一些的图片');
    }
    // Reached after the browser has stored the picture; a refusal above leaves the old one in view
    // and the menu open for another try.
    show(address);
    changes.setStatus('自定义头像已应用到当前浏览器');
    close();
  }

  const download = () =>
    save(async () => {
      // An account address goes through `faceAddress` with her gender; when there is none, `||`
      // below moves on to a face drawn from `seed`.
      const stored = session?.avatarUrl && faceAddress(session.avatarUrl, session.gender);
      changes.setStatus(await saveAvatar(own || stored || avatarServiceUrl(seed, session?.gender), 'kelvo-avatar.png'));
    });

  return (
    <Popover
      label="头像设置"
      align="end"
      className="w-72"
      trigger={
        <button type="button" aria-label="管理个人头像" data-tooltip="更换" className="rounded-full">
          {picture}
        </button>
      }
    >
      {(close) => (
        <div className="flex flex-col gap-1">
          <div className="mb-2 flex items-center gap-3">
            {picture}
            <div>
              <h3 className="font-semibold text-ink text-small">头像设置</h3>
              <p className="text-note">随机头像会同步到账号；自定义图片保存在当前浏览器。</p>
            </div>
          </div>
          <AvatarAction
            icon={<Shuffle />}
            title="更换随机头像"
            note="从头像库生成并保存"
            disabled={isDemoBuild || changes.isSaving || isSaving}
            onClick={() => {
              // The menu closes before the save ends; its outcome can still be read in the panel's
              // description.
              close();
              void drawNewFace();
            }}
          />
          <AvatarFileAction
            note="选择 PNG、JPG 或 WebP 图片"
            disabled={isDemoBuild}
            onChoose={(file) => void takeOwnPicture(file, close)}
            onRefuse={changes.setStatus}
          />
          <AvatarAction
            icon={<Download />}
            title="导出头像"
            note="下载当前头像图片"
            disabled={isSaving}
            onClick={download}
          />
          <p className="min-h-4.5 px-2 text-note">{changes.status}</p>
        </div>
      )}
    </Popover>
  );
}

/**
 * Turns the reader's two events into one promise; handlers are set before reading starts, and a
 * read error rejects.
 */
function readAsAddress(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
