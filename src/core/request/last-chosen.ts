// What each user has last chosen in this browser, her account and her class: a new window begins there. It is a cookie,
// because the service sends what that window asks first along with the page.

const PREFIX = 'kelvo-account-';
const YEAR_SECONDS = 365 * 24 * 60 * 60;
/** Whole schools share a computer, and a page is asked for with the cookies of all. */
const MOST_USERS = 20;
const MOST_CLASSES = 3;

export interface LastChosen {
  accountId?: string;
  /** The newest first. They may belong to different accounts, and some may be gone. */
  classIds: string[];
}

export function lastChosenIn(cookies: string, ownerId: string): LastChosen {
  const start = `${PREFIX}${ownerId}=`;
  const cookie = cookies.split('; ').find((one) => one.startsWith(start)) ?? start;
  const [accountId, ...classIds] = cookie.slice(start.length).split('.');
  return { accountId: accountId || undefined, classIds };
}

const write = (cookie: string, maxAge: number) => {
  // biome-ignore lint/suspicious/noDocumentCookie: browsers in schools lack the Cookie Store API
  document.cookie = `${cookie}; path=/workbench; max-age=${maxAge}; samesite=lax`;
};

function remember(ownerId: string, { accountId = '', classIds }: LastChosen): void {
  const name = `${PREFIX}${ownerId}=`;
  write(name, 0); // written anew it stands last
  const others = document.cookie.split('; ').filter((one) => one.startsWith(PREFIX));
  for (const oldest of others.slice(0, -MOST_USERS + 1)) write(oldest, 0);
  write(name + [accountId, ...classIds].join('.'), YEAR_SECONDS);
}

export function rememberChosenAccount(ownerId: string, accountId: string): void {
  remember(ownerId, { ...lastChosenIn(document.cookie, ownerId), accountId });
}

export function rememberChosenClass(ownerId: string, classId: string): void {
  const { accountId, classIds } = lastChosenIn(document.cookie, ownerId);
  const others = classIds.filter((id) => id !== classId);
  remember(ownerId, { accountId, classIds: [classId, ...others].slice(0, MOST_CLASSES) });
}
