const formatIn = (timeZone?: string) =>
  new Intl.DateTimeFormat('zh-CN', { dateStyle: 'medium', timeStyle: 'short', timeZone });
const format = formatIn();

/** An instant as people read it, by this device's clock or that of `timeZone`. What is no time stays as it was sent. */
export function momentText(time: string | null | undefined, timeZone?: string): string {
  if (!time) return '—';
  const moment = new Date(time);
  if (Number.isNaN(moment.getTime())) return time;
  return (timeZone ? formatIn(timeZone) : format).format(moment);
}
