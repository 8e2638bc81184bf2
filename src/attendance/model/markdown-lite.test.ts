/*
 * Checks the reader of notes by writing its blocks and spans back as short text. The first table
 * covers how lines become blocks and when neighbours join, the second what is recognized inside a
 * line.
 */
import { expect, test } from 'vitest';
import { type Block, readMarkdownLite, type Span } from './markdown-lite.ts';

/** "h1(a)", "list(a|b)", and inside them "<b>a</b>", as short as can be. */
const spanText = (span: Span) =>
  span.kind === 'text' ? span.text : `<${span.kind}${span.kind === 'link' ? ` ${span.href}` : ''}:${span.text}>`;
const lineText = (spans: Span[]) => spans.map(spanText).join('');
function blockText(block: Block): string {
  if (block.kind === 'rule') return 'rule';
  // Lists and paragraphs hold several lines, parted here by "|", which shows whether neighbours
  // were joined.
  if ('lines' in block) return `${block.kind}(${block.lines.map(lineText).join('|')})`;
  const name = block.kind === 'heading' ? `h${block.level}` : block.kind;
  return `${name}(${lineText(block.spans)})`;
}
const read = (text: string) => readMarkdownLite(text).map(blockText).join(' ');

// "- - -" is a list item because items are tried before rules. "#   " gives a heading of one
// space, as the pattern must leave at least one character for the text.
test.each([
  ['', ''],
  [' \n\t\n', ''],
  ['# 词', 'h1(词)'],
  ['### 词', 'h3(词)'],
  ['#### 词', 'paragraph(#### 词)'],
  ['#词', 'paragraph(#词)'],
  ['#   ', 'h1( )'],
  ['一\r\n二', 'paragraph(一|二)'],
  ['一\n\n二', 'paragraph(一) paragraph(二)'],
  ['- 一\n* 二', 'list(一|二)'],
  ['- 一\n话\n- 二', 'list(一) paragraph(话) list(二)'],
  ['- 一\n\n- 二', 'list(一) list(二)'],
  ['  ---', 'rule'],
  ['---', 'rule'],
  ['- - -', 'list(- -)'],
  ['  - 一', 'paragraph(  - 一)'],
  ['>一\n>  二\n>', 'quote(一) quote( 二) quote()'],
  ['1. 一', 'paragraph(1. 一)'],
  ['一\n# 二\n三', 'paragraph(一) h1(二) paragraph(三)'],
])('%j is read as %s', (text, blocks) => {
  expect(read(text)).toBe(blocks);
});

// An expected undefined takes the default `spans = text` below: the line must come out unchanged,
// as plain text.
test.each([
  ['**粗** 和 `码`', '<bold:粗> 和 <code:码>'],
  ['[链](https://a.test/x?y=1)后', '<link https://a.test/x?y=1:链>后'],
  ['[[链](http://a.test)', '<link http://a.test:[链>'],
  ['[链](ftp://a.test) [链](/x) [](https://a.test) [链](https://)', undefined],
  ['**a*b**', '<bold:a*b>'],
  ['`**a**`', '<code:**a**>'],
  ['**`a`**', '<bold:`a`>'],
  ['```', '<code:`>'],
  ['一 `` 二 ****', undefined],
  ['**', undefined],
  ['<b>a</b>', undefined],
])('in a line, %j is read as %s', (text, spans = text) => {
  expect(read(text)).toBe(`paragraph(${spans})`);
});
