/** How far the service's clock is ahead of this computer's. */
let aheadMs = 0;

/** Each answer says when it was sent. */
export function noteServiceTime(response: Response): void {
  const sentAt = Date.parse(response.headers.get('Date') ?? '');
  if (!Number.isNaN(sentAt)) aheadMs = sentAt - Date.now();
}

/**
 * The service's time, for whatever is compared with a time that it gave: 在线, 有效, a fresh picture. A classroom
 * computer may be a minute off.
 */
export const serviceNow = (): number => Date.now() + aheadMs;
