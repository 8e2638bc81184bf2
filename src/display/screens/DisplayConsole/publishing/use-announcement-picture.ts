import { useEffect, useRef, useState } from 'react';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { uploadAnnouncementImage } from '../../../client/announcements-api.ts';
import { ANNOUNCEMENT_IMAGE_MAX_BYTES, announcementImageTypes } from '../../../contract/announcements.ts';

interface InsertedPicture {
  imageFileId: string;
  /** Shows the picked file. */
  address: string;
  name: string;
  size: number;
}

/** The one picture of a draft. Another one, or none, takes the place of an upload under way. */
export function useAnnouncementPicture(setError: (text: string) => void, setNotice: (text: string) => void) {
  const [picture, setPicture] = useState<InsertedPicture | null>(null);
  const [isUploading, setUploading] = useState(false);
  const upload = useRef<AbortController>(null);
  useEffect(() => () => upload.current?.abort(), []);

  const address = picture?.address;
  useEffect(() => {
    if (address) return () => URL.revokeObjectURL(address);
  }, [address]);

  function remove() {
    upload.current?.abort();
    setUploading(false);
    setPicture(null);
  }

  async function insert(classId: string, file: File) {
    setError('');
    if (!announcementImageTypes.includes(file.type)) return setError('公告图片仅支持 JPG、PNG 或 WebP。');
    if (file.size < 1 || file.size > ANNOUNCEMENT_IMAGE_MAX_BYTES) return setError('公告图片不能超过 5MB。');
    upload.current?.abort();
    const current = new AbortController();
    upload.current = current;
    setUploading(true);
    try {
      const { id } = await uploadAnnouncementImage(classId, file, current.signal);
      if (current.signal.aborted) return;
      setPicture({ imageFileId: id, address: URL.createObjectURL(file), name: file.name, size: file.size });
      setNotice('图片已插入公告。');
    } catch (error) {
      if (!isAbortError(error) && !current.signal.aborted) setError(messageOf(error, '图片上传失败，请稍后重试。'));
    } finally {
      if (upload.current === current) setUploading(false);
    }
  }

  return { picture, isUploading, insert, remove };
}
