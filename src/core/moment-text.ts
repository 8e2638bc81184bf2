const format = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'medium', timeStyle: 'short' });

/** An instant as people read it, by this device's clock. What is no time stays as it was sent. */
export function momentText(time: string | null | undefined): string {
  if (!time) return '—';
  const moment = new Date(time);
  return Number.isNaN(moment.getTime()) ? time : format.format(moment);
}
