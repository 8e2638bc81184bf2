import { escapeHtml } from '#core/escape-html.ts';

export { escapeHtml };

/** A small page in the dress of those in site/. `body` is HTML: escape whatever people wrote. */
export const htmlPage = (title: string, body: string) => `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <title>${escapeHtml(title)} · 课岚网</title>
    <link rel="icon" href="/kelvo-favicon.png">
    <link rel="stylesheet" href="/site.css">
  </head>
  <body>
    <main class="narrow">
      <h1>${escapeHtml(title)}</h1>
      ${body}
    </main>
  </body>
</html>
`;
