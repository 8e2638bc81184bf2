/*
 * Opens a card from a student's face in which the teacher can draw a new face, turn to the
 * uploaded photo, upload one or export a PNG. The settings come from the shared avatar preference,
 * so the card and the faces around it read the same source. Changes go through `change`, which
 * closes the card on success; the export only reports. The message lives in the outer component
 * and is passed down.
 */
import { Download, Shuffle, UserRound } from 'lucide-react';
import { useState } from 'react';
import { AvatarAction, AvatarFileAction } from '#core/avatars/AvatarActions.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Popover } from '#core/kit/Popover.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { saveStudentAvatarSettings, uploadStudentAvatar } from '../../client/student-avatar.ts';
import { exportStudentAvatar } from './export-student-avatar.ts';
import { StudentAvatar } from './StudentAvatar.tsx';
import { useStudentAvatarPreference } from './use-student-avatar.ts';

interface AvatarSettingsProps {
  studentId: string;
  studentName: string;
  gender?: string | null;
  /** `detail` is the student's own page, where the photo is kept. */
  variant?: 'panel' | 'detail';
}

export function StudentAvatarSettingsPopover({
  readOnly = false,
  className,
  ...props
}: AvatarSettingsProps & { readOnly?: boolean; className?: string }) {
  // The default applies to this name only: `props` still holds `variant` as it was passed, so
  // `AvatarCard` sets the same default again.
  const { studentName, variant = 'panel' } = props;
  // Kept outside the card: the last message is still there when it opens again.
  const [message, setMessage] = useState('');
  // Stands after the hook, since React needs the same hooks at every render even if `readOnly`
  // changes.
  if (readOnly) return <StudentAvatar {...props} className={classNames('size-7', className)} />;
  return (
    <Popover
      label={`${studentName}的头像设置`}
      className="w-72"
      trigger={
        <button
          type="button"
          aria-label={`管理${studentName}的头像`}
          className={classNames(
            'group relative shrink-0 overflow-hidden rounded-full',
            variant === 'panel' ? 'size-14' : 'size-20 xl:size-24',
            className,
          )}
        >
          <StudentAvatar {...props} className="size-full" />
          <span className="absolute inset-0 grid place-items-center rounded-full bg-scrim text-white text-note opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100">
            更换
          </span>
        </button>
      }
    >
      {(close) => <AvatarCard {...props} message={message} onMessage={setMessage} onClose={close} />}
    </Popover>
  );
}

function AvatarCard({
  studentId,
  studentName,
  gender,
  variant = 'panel',
  message,
  onMessage,
  onClose,
}: AvatarSettingsProps & { message: string; onMessage: (message: string) => void; onClose: () => void }) {
  // Called without `readByList`, so mounting the card also asks the service for this student's
  // settings, even where a list has read them.
  const preference = useStudentAvatarPreference(studentId);
  // The error itself is passed over: a failure is told in the fixed words of its action, through
  // the same message line as a success.
  const { isSaving: isBusy, save } = useSaving({ wordsFor: (_, failed) => failed, say: onMessage });
  // Tells whether a photo exists, not whether it is in use: after a new face is drawn,
  // `useRealAvatar` is false while the photo can still be chosen.
  const hasPhoto = preference.customAvatarUrl !== null;

  /** Says how it ended and closes the card when it ended well. */
  const change = (action: () => Promise<unknown>, { done, failed }: { done: string; failed: string }) =>
    save(async () => {
      // Must come first: when it throws, neither the success message nor the closing is reached.
      await action();
      onMessage(done);
      onClose();
    }, failed);

  function drawNewFace() {
    // The id, the time and a random part make each draw a new seed. `slice(2, 8)` skips the
    // leading “0.” and takes up to six characters: “0.k3x9q2ab” gives “k3x9q2”.
    const randomSeed = `${studentId}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
    // `useRealAvatar` goes false in the same request, as otherwise a student shown by photo would
    // keep it and the new seed would not be seen.
    return change(() => saveStudentAvatarSettings(studentId, { randomSeed, useRealAvatar: false }), {
      done: '随机头像已应用',
      failed: '头像同步名册失败，请重试',
    });
  }

  function showPhoto() {
    // Without a photo nothing is sent and the card stays open, so that the hint can be read.
    if (!hasPhoto) return onMessage('档案详情页还没有上传真实头像');
    // The seed is not sent along, since only the choice between the two faces changes here.
    return change(() => saveStudentAvatarSettings(studentId, { useRealAvatar: true }), {
      done: '已使用档案真实头像',
      failed: '头像同步名册失败，请重试',
    });
  }

  function upload(file: File) {
    return change(() => uploadStudentAvatar(studentId, file), {
      done: '真实头像已应用',
      failed: '头像上传失败，请稍后重试',
    });
  }

  // Uses `save` directly and not `change`: the words come from the export itself, which may also
  // return a failure as text, and the card stays open to show them.
  const download = () =>
    save(
      async () => onMessage(await exportStudentAvatar({ studentId, studentName, gender, preference })),
      'PNG转换失败，请重试',
    );

  return (
    <div className="flex flex-col gap-1">
      <div className="mb-2 flex items-center gap-3">
        <StudentAvatar studentId={studentId} studentName={studentName} gender={gender} className="size-14" />
        <div>
          <h3 className="font-semibold text-ink text-small">{variant === 'panel' ? '头像设置' : '真实头像'}</h3>
          <p className="text-note">
            {variant === 'panel'
              ? '随机头像与真实头像均保存在名册云端，跨设备同步。'
              : '仅支持上传自定义头像，保存后会同步到所有班级页面。'}
          </p>
        </div>
      </div>
      {variant === 'panel' && (
        <>
          <AvatarAction
            icon={<Shuffle />}
            title="更换随机头像"
            note="生成新的默认头像并保存"
            disabled={isBusy}
            onClick={drawNewFace}
          />
          <AvatarAction
            icon={<UserRound />}
            title="使用真实头像"
            note={hasPhoto ? '使用档案详情页上传的头像' : '请先在档案详情页上传'}
            isChosen={preference.useRealAvatar && hasPhoto}
            disabled={isBusy}
            onClick={showPhoto}
          />
        </>
      )}
      <AvatarFileAction note="PNG、JPG 或 WebP，最大 1.5 MB" disabled={isBusy} onChoose={upload} onRefuse={onMessage} />
      <AvatarAction icon={<Download />} title="导出头像" note="下载当前头像 PNG" disabled={isBusy} onClick={download} />
      <p role="status" className="min-h-4.5 px-2 text-note">
        {message}
      </p>
    </div>
  );
}
