const formats = new Map<string | undefined, Intl.DateTimeFormat>();

/** Made when first needed: the first one takes a slow device longer than a page has. */
function formatIn(timeZone?: string): Intl.DateTimeFormat {
  const format =
    formats.get(timeZone) ?? new Intl.DateTimeFormat('zh-CN', { dateStyle: 'medium', timeStyle: 'short', timeZone });
  formats.set(timeZone, format);
  return format;
}

/** An instant as people read it, by this device's clock or that of `timeZone`. What is no time stays as it was sent. */
export function momentText(time: string | null | undefined, timeZone?: string): string {
  if (!time) return '—';
  const moment = new Date(time);
  if (Number.isNaN(moment.getTime())) return time;
  return formatIn(timeZone).format(moment);
}
