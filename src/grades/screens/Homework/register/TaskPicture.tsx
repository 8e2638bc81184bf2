/*
 * Loads a handed-in picture by its reference and shows it as a thumbnail that links to the full
 * image. The loaded data becomes an object URL in an effect.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { fetchTaskPicture } from '../../../client/task-pictures.ts';

/** What a student has handed in for a task that asks for a picture. */
export function TaskPicture({ assetRef, alt }: { assetRef: string; alt: string }) {
  const load = useLoad(['checkin', 'picture', assetRef], (signal) => fetchTaskPicture(assetRef, signal));
  const [address, setAddress] = useState('');
  const { data } = load;
  useEffect(() => {
    if (!data) return;
    // An object URL keeps its data in memory until it is revoked, so the cleanup releases it when
    // the data changes or the component unmounts.
    const made = URL.createObjectURL(data);
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [data]);

  if (load.isError)
    return <p className="text-bad text-small">{messageOf(load.error, '图片暂时无法读取，可能已过期')}</p>;
  if (!address) return <p className="text-ink-3 text-small">正在读取图片…</p>;
  return (
    <a href={address} target="_blank" rel="noreferrer" title="查看大图">
      <img src={address} alt={alt} className="max-h-80 rounded-control border border-line object-contain" />
    </a>
  );
}
