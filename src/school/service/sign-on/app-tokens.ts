import { PlatformFailure } from './work-chat.ts';

/** What a platform gives an app for its secret. */
interface IssuedToken {
  token: string;
  /** How long it lives. */
  seconds: number;
}

/** `secret`: a school may read its directory with that of another app. */
interface App {
  platform: string;
  tenantId: string | null;
  id: string;
  secret: string;
}

/** The platform no longer takes the token: some end before their time. */
export class TokenEnded extends PlatformFailure {
  constructor() {
    super('CONNECTION_LOST'); // what is left to say when it doesn't take a new one either
  }
}

const RENEWED_BEFORE_MS = 5 * 60_000;

const kept = new Map<string, { token: Promise<string>; until: number }>();

/**
 * Does `work` with the app's token, which is kept as long as it lives: platforms block who asks for one each time. After
 * `TokenEnded` a new one is issued, and the work done once more.
 */
export async function withAppToken<Result>(
  { platform, tenantId, id, secret }: App,
  issue: () => Promise<IssuedToken>,
  work: (token: string) => Promise<Result>,
): Promise<Result> {
  const key = JSON.stringify([platform, tenantId, id, secret]);
  const present = keptToken(key, issue);
  try {
    return await work(await present.token);
  } catch (error) {
    if (!(error instanceof TokenEnded)) throw error;
    // Others may have met the same end, and have had it renewed by now.
    if (kept.get(key) === present) kept.delete(key);
    return work(await keptToken(key, issue).token);
  }
}

function keptToken(key: string, issue: () => Promise<IssuedToken>) {
  const known = kept.get(key);
  if (known && known.until > Date.now()) return known;
  const issued = issue();
  const asked = { token: issued.then(({ token }) => token), until: Number.POSITIVE_INFINITY };
  kept.set(key, asked);
  issued.then(
    ({ seconds }) => {
      asked.until = Date.now() + seconds * 1000 - RENEWED_BEFORE_MS;
    },
    () => kept.get(key) === asked && kept.delete(key),
  );
  return asked;
}
