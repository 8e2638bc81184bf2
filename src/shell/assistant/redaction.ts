const REDACTED = '[REDACTED]';

/**
 * In this order. Middle parts are bounded: a long text without blanks must not hold up the page. A number ends where no
 * digit follows: 学籍号 are numbers of identity cards behind a letter.
 */
const replacements: [pattern: RegExp, replacement: string][] = [
  [/(?<!\d)((?:(?:00)?86)?1[3-9]\d)\d{4}(\d{4})(?!\d)/g, '$1****$2'],
  [/\b([a-zA-Z0-9._%+-])[^\s@]{0,63}(@[a-zA-Z0-9.-]+\.[a-zA-Z]{2,})\b/g, '$1***$2'],
  [/(?<!\d)(\d{6})(?:19|20)\d{2}(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])(\d{3}[\dXx])(?!\d)/g, '$1********$2'],
  [/(?<!\d)(\d{4})\d{8,11}(\d{4})(?!\d)/g, '$1********$2'],
  [/\bBearer\s+[A-Za-z0-9._~+/=-]+/gi, `Bearer ${REDACTED}`],
  [/\b((?:sid|session|token|cookie|authorization)\s*)[=:]\s*[^\s<>]+/gi, `$1=${REDACTED}`],
  [/(<input\b[^<>]*\btype=["']?password["']?[^<>]*\bvalue=)["'][^"']*["']/gi, `$1"${REDACTED}"`],
];

/** Hides what has a form of its own. Names have none: the service, which knows them, hides them on their way out. */
export function redactPageContent(text: string): string {
  return replacements.reduce((redacted, [pattern, replacement]) => redacted.replace(pattern, replacement), text);
}

/** What follows the path of an address: it may name a class, hold a token or an invitation. */
const QUERY = /(\bhttps?:\/\/[^\s?#]{0,2000}|\bhref=[^\s?#>]{0,2000})[?#][^\s<>]*?(?=\)?(?:[\s<>]|$))/g;
/** The page reader cuts long attributes: what is left of a number or a name is no longer known as one. */
const CUT = /(?:\d{4,20}|\p{Script=Han}{1,3})(?=\.{3})/gu;
/** As people write it, and phone fields show it. */
const PHONE_IN_GROUPS = /(?<!\d)(1[3-9]\d)([ -])\d{4}\2(\d{4})(?!\d)/g;

/** The whole request: beside the page's text it holds the page's address, the task and what earlier steps pressed. */
export function redactModelRequest(body: Record<string, unknown>): Record<string, unknown> {
  const messages = body.messages as { role: string; content: string }[];
  return {
    ...body,
    messages: messages.map(({ role, content }) => ({
      role,
      content: redactPageContent(
        content.replace(QUERY, '$1').replace(CUT, '').replace(PHONE_IN_GROUPS, '$1$2****$2$3'),
      ),
    })),
  };
}
