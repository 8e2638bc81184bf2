// The account that each user has last chosen in this browser: a new window begins there. It is a cookie, because the
// service sends what that account's first page asks along with the page.

const cookieOf = (ownerId: string) => `kelvo-account-${ownerId}=`;
const YEAR_SECONDS = 365 * 24 * 60 * 60;

export const chosenAccountIn = (cookies: string, ownerId: string): string | undefined =>
  cookies
    .split('; ')
    .find((cookie) => cookie.startsWith(cookieOf(ownerId)))
    ?.slice(cookieOf(ownerId).length);

export function rememberChosenAccount(ownerId: string, accountId: string): void {
  // biome-ignore lint/suspicious/noDocumentCookie: browsers in schools lack the Cookie Store API
  document.cookie = `${cookieOf(ownerId)}${accountId}; path=/workbench; max-age=${YEAR_SECONDS}; samesite=lax`;
}
