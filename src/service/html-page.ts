import { escapeHtml } from '#core/escape-html.ts';

export { escapeHtml };

const TO_THE_WORKBENCH = '<header><a href="/workbench/"><img src="/kelvo-favicon.png" alt="">课岚网</a></header>';

/**
 * A page in the dress of those in site/: a small one, or with `isArticle` one to read, that leads to the workbench.
 * `body` is HTML: escape whatever people wrote.
 */
export const htmlPage = (title: string, body: string, isArticle = false) => `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <title>${escapeHtml(title)} · 课岚网</title>
    <link rel="icon" href="/kelvo-favicon.png">
    <link rel="stylesheet" href="/site.css">
  </head>
  <body>
    ${isArticle ? TO_THE_WORKBENCH : ''}
    <main${isArticle ? '' : ' class="narrow"'}>
      <h1>${escapeHtml(title)}</h1>
      ${body}
    </main>
  </body>
</html>
`;
