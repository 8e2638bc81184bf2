/*
 * Renders a note's text as React elements. A reader turns the text into blocks, each block becomes
 * one element, and the spans inside it become bold, code, links or plain text. Text reaches the
 * page as React children, so HTML typed into a note appears as characters.
 */
import { Fragment, type ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { type Block, readMarkdownLite, type Span } from '../../model/markdown-lite.ts';

/** Shows a note as its few marks mean it. Everything else stands there as it was typed. */
export function MarkdownLitePreview({ text }: { text: string }) {
  const blocks = readMarkdownLite(text);
  if (blocks.length === 0) return <p className="text-ink-3">Markdown 预览会显示在这里…</p>;
  return <div className="flex flex-col gap-2 break-words text-ink">{blocks.map(asElement)}</div>;
}

/**
 * Used directly as the callback of map, so the key is the block's place in the note.
 */
function asElement(block: Block, key: number): ReactNode {
  switch (block.kind) {
    case 'heading': {
      // Level 1 becomes h3, 2 becomes h4 and 3 becomes h5; the cast relies on levels staying
      // within 1 to 3.
      const Heading = `h${block.level + 2}` as 'h3' | 'h4' | 'h5'; // below those of the page
      return (
        <Heading key={key} className={classNames('font-semibold', block.level === 1 ? 'text-dialog' : 'text-lead')}>
          <Spans spans={block.spans} />
        </Heading>
      );
    }
    case 'rule':
      return <hr key={key} className="my-1 border-line-strong" />;
    case 'quote':
      // The minimum height keeps a quote without text visible as a line.
      return (
        <blockquote key={key} className="min-h-5.5 border-line-strong border-l-3 pl-3 text-ink-2">
          <Spans spans={block.spans} />
        </blockquote>
      );
    case 'list':
      return (
        <ul key={key} className="list-disc pl-5">
          {block.lines.map((spans, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a line has no other name than its place
            <li key={index}>
              <Spans spans={spans} />
            </li>
          ))}
        </ul>
      );
    // Breaks go between lines, so none precedes the first; pre-wrap keeps repeated spaces as
    // typed.
    case 'paragraph':
      return (
        <p key={key} className="whitespace-pre-wrap">
          {block.lines.map((spans, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a line has no other name than its place
            <Fragment key={index}>
              {index > 0 && <br />}
              <Spans spans={spans} />
            </Fragment>
          ))}
        </p>
      );
  }
}

function Spans({ spans }: { spans: Span[] }) {
  return spans.map((span, index) => {
    const key = index;
    if (span.kind === 'bold') return <strong key={key}>{span.text}</strong>;
    if (span.kind === 'code') {
      return (
        <code key={key} className="rounded-stamp bg-sunken px-1 font-mono">
          {span.text}
        </code>
      );
    }
    if (span.kind === 'link') {
      // Opens in a new tab, so the note being written stays open; noreferrer also withholds the
      // page's address and the opener.
      return (
        <a key={key} href={span.href} target="_blank" rel="noreferrer" className="text-primary underline">
          {span.text}
        </a>
      );
    }
    return <Fragment key={key}>{span.text}</Fragment>;
  });
}
