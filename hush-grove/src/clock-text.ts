/** 75 seconds are 01:15; 100 minutes and more take three digits. */
export function clockText(seconds: number): string {
  const pad = (value: number) => String(Math.floor(value)).padStart(2, '0');
  return `${pad(seconds / 60)}:${pad(seconds % 60)}`;
}
