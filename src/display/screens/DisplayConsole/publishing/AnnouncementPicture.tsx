import { ImagePlus } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { announcementImageTypes } from '../../../contract/announcements.ts';
import type { useAnnouncementPicture } from './use-announcement-picture.ts';

export function AnnouncementPicture({
  image: { picture, isUploading, insert, remove },
  classId,
  disabled,
}: {
  image: ReturnType<typeof useAnnouncementPicture>;
  classId: string;
  disabled: boolean;
}) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <section aria-label="公告图片" className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-2">
      {picture ? (
        <>
          <img
            src={picture.address}
            alt={`公告图片预览：${picture.name}`}
            className="size-12 rounded-stamp bg-sunken object-cover"
          />
          <p className="min-w-0 break-all text-small">
            已插入 {picture.name}（{Math.ceil(picture.size / 1024)}KB）
          </p>
        </>
      ) : null}
      <input
        ref={picker}
        type="file"
        hidden
        accept={announcementImageTypes.join()}
        aria-label="公告图片"
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          if (file) void insert(classId, file);
          target.value = ''; // the same file can be picked again
        }}
      />
      <Button
        variant="secondary"
        loading={isUploading}
        loadingText="正在上传图片…"
        disabled={disabled || !classId}
        onClick={() => picker.current?.click()}
      >
        <ImagePlus />
        {picture ? '更换图片' : '插入图片'}
      </Button>
      {picture ? (
        <Button variant="ghost" disabled={disabled || isUploading} onClick={remove}>
          移除
        </Button>
      ) : null}
      <p className="min-w-0 flex-1 basis-50 text-note">
        支持 JPG、PNG、WebP，单张不超过 5MB；图片会随公告同步到班级大屏。
      </p>
    </section>
  );
}
