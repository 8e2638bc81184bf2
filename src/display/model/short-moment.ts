const format = new Intl.DateTimeFormat('zh-CN', {
  month: 'numeric',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

/** 6/12 10:40, by this device's clock. What is no time stays as it was sent. */
export function shortMoment(time: string | null): string {
  if (!time) return '';
  const moment = new Date(time);
  return Number.isNaN(moment.getTime()) ? time : format.format(moment);
}
