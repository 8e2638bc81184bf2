/** What a page tells of itself. Many browsers block it: whether it arrives says nothing about the service or the work. */
export const isTelemetry = (path: string): boolean => /\/v1\/(telemetry|platform\/usage-events)\b/.test(path);
