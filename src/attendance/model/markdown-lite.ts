/** A small language for notes, line by line and without nesting. Whatever it does not know is plain text. */

export type Span = { kind: 'text' | 'bold' | 'code'; text: string } | { kind: 'link'; text: string; href: string };

export type Block =
  | { kind: 'heading'; level: 1 | 2 | 3; spans: Span[] }
  | { kind: 'quote'; spans: Span[] }
  | { kind: 'list' | 'paragraph'; lines: Span[][] }
  | { kind: 'rule' };

export function readMarkdownLite(text: string): Block[] {
  const blocks: Block[] = [];
  let before: Block | null = null;
  for (const line of text.replaceAll('\r\n', '\n').split('\n')) {
    const block = readLine(line);
    // Lines that follow each other make one paragraph, items one list.
    if (before && 'lines' in before && block && 'lines' in block && before.kind === block.kind) {
      before.lines.push(...block.lines);
      continue;
    }
    if (block) blocks.push(block);
    before = block;
  }
  return blocks;
}

function readLine(line: string): Block | null {
  const [, marker = '', heading] = /^(#{1,3})\s+(.+)$/s.exec(line) ?? [];
  if (heading) return { kind: 'heading', level: marker.length as 1 | 2 | 3, spans: readSpans(heading) };
  const [, item] = /^[-*]\s+(.+)$/s.exec(line) ?? [];
  if (item) return { kind: 'list', lines: [readSpans(item)] };
  if (/^-{3,}$/.test(line.trim())) return { kind: 'rule' };
  if (line.startsWith('>')) return { kind: 'quote', spans: readSpans(line.replace(/^>\s?/, '')) };
  return line.trim() ? { kind: 'paragraph', lines: [readSpans(line)] } : null;
}

/** Cut in one pass: a line of many thousand brackets is typed as lightly as any other. */
function readSpans(line: string): Span[] {
  const spans: Span[] = [];
  const readLink = linkReader(line);
  let plainFrom = 0;
  for (let at = 0; at < line.length; ) {
    const token = readBold(line, at) ?? readCode(line, at) ?? readLink(at);
    if (!token) {
      at += 1;
      continue;
    }
    if (at > plainFrom) spans.push(plainSpan(line.slice(plainFrom, at)));
    spans.push(token.span);
    at = token.end;
    plainFrom = at;
  }
  if (plainFrom < line.length) spans.push(plainSpan(line.slice(plainFrom)));
  return spans;
}

interface Token {
  span: Span;
  end: number;
}

function readBold(line: string, at: number): Token | null {
  if (!line.startsWith('**', at)) return null;
  const close = line.indexOf('*', at + 2);
  if (close <= at + 2 || !line.startsWith('**', close)) return null;
  return { span: { kind: 'bold', text: line.slice(at + 2, close) }, end: close + 2 };
}

function readCode(line: string, at: number): Token | null {
  if (line[at] !== '`') return null;
  const close = line.indexOf('`', at + 1);
  return close > at + 1 ? { span: { kind: 'code', text: line.slice(at + 1, close) }, end: close + 1 } : null;
}

/** Remembers the next closing bracket and the address behind it: many opening ones may share them. */
function linkReader(line: string) {
  const lastEnd = line.lastIndexOf(')');
  let close = -1;
  let addressEnd = -1;
  return (at: number): Token | null => {
    if (line[at] !== '[') return null;
    if (close < at + 1) {
      close = line.indexOf(']', at + 1);
      if (close < 0) close = Number.POSITIVE_INFINITY;
      const scheme = /^\]\(https?:\/\//.exec(line.slice(close, close + 10))?.[0].length ?? 0;
      const end = scheme && close < lastEnd ? line.indexOf(')', close + scheme) : -1;
      addressEnd = end > close + scheme ? end : -1;
    }
    if (close === at + 1 || addressEnd < 0) return null;
    const span = { kind: 'link', text: line.slice(at + 1, close), href: line.slice(close + 2, addressEnd) } as const;
    return { span, end: addressEnd + 1 };
  };
}

/** Bold text may hold a single asterisk, and code a backquote, as long as it is all that stands there. */
function plainSpan(text: string): Span {
  const isBetween = (mark: string) => text.length > 2 * mark.length && text.startsWith(mark) && text.endsWith(mark);
  if (isBetween('**')) return { kind: 'bold', text: text.slice(2, -2) };
  return isBetween('`') ? { kind: 'code', text: text.slice(1, -1) } : { kind: 'text', text };
}
