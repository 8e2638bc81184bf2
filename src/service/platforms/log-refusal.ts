import { NotReached } from '../outside-request.ts';

const MOST_LENGTH = 300;
/** Of a long answer, as a whole page, only the beginning is searched: looking for addresses takes its length squared. */
const MOST_READ = 10 * MOST_LENGTH;
const LINK = /https?:\/\/[^\s"'<>，。；）]+/g;
const PHONE = /(?:(?<!\d)|(?<=%[\dA-F]{2}))((?:\+?86[- ]?)?1[3-9]\d)[- ]?\d{4}[- ]?(\d{4})(?!\d)/g;
const MAIL_ADDRESS = /([\w.+-])[\w.+-]*(?=@[\w-]+\.)/g;
/** As tokens look, wherever they come from; the number of a request is none, and its platform asks for it. */
const TOKEN = /(?!\b[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}\b)(?<![\w+/=-])(?=[\w+/=-]*\d)[\w+/=-]{20,}/gi;

/** What somebody outside has said, as a log may keep it. */
export function withoutSecrets(words: string, secrets: (string | undefined)[] = []): string {
  let kept = words;
  for (const secret of secrets.flatMap((text) => (text && text.length > 3 ? [text, encodeURIComponent(text)] : [])))
    kept = kept.replaceAll(secret, '***');
  return kept
    .slice(0, MOST_READ)
    .replace(LINK, (link) => `${URL.canParse(link) ? new URL(link).host : ''}/…`)
    .replace(PHONE, '$1****$2')
    .replace(MAIL_ADDRESS, '$1***')
    .replace(TOKEN, '***')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .slice(0, MOST_LENGTH);
}

const write = (platform: string, words: string) =>
  console.error(`${new Date().toISOString()} ${platform} 未成功：${words}`);

/**
 * Writes down that a platform has refused something, by its own code and words:
 * `logRefusal('微信登录', 40029, 'invalid code', [code, appSecret])`. Name in `secrets` whatever was sent and nobody may
 * read: answers like to repeat it. Links, tokens, whole phone numbers and mail addresses go by themselves.
 */
export function logRefusal(platform: string, code: unknown, words: unknown, secrets?: (string | undefined)[]) {
  write(platform, withoutSecrets(`${code ?? ''} ${words ?? ''}`.trim(), secrets) || '没有说明原因');
}

/** The same for a platform that wasn't reached, fell silent, or gave an answer that can't be read. */
export function logNoAnswer(platform: string, error: unknown, secrets?: (string | undefined)[]) {
  const { name, message, cause } = error as Error;
  const isLate = [name, (cause as Error | undefined)?.name].includes('AbortError');
  const what = error instanceof NotReached ? '没有连上' : '没有收到完整答复';
  write(platform, `${what}：${isLate ? '等了 10 秒' : withoutSecrets(message, secrets)}`);
}
