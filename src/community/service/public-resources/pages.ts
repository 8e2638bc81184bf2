/*
 * Renders the public resource centre as HTML on the server: a start page with topics and all
 * resources, a page per topic and a page per resource. Handlers load what is published, build
 * strings and wrap them with `htmlPage`; texts that people wrote pass through `escapeHtml` on
 * their way into a body. Being signed in changes just the resource page, where `marks` carries
 * both the flags and the fact itself. What is offline gets a page with status 404 that leads back
 * to the start.
 */
import { inArray } from 'drizzle-orm';
import * as z from 'zod/mini';
import { publicCategories, type RevisionTexts, schoolStages } from '#console/contract/public-resources.ts';
import { publishedResources } from '#console/service/public-resources/public-resources.ts';
import { publicResources } from '#console/service/public-resources/tables.ts';
import { publishedTopics } from '#console/service/public-resources/topics.ts';
import { formatFileSize } from '#core/files/file-size.ts';
import type { Api } from '#service/endpoint.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import type { PublicResourceMarks, PublishedResource } from '../../contract/public-resources.ts';
import { readMarks } from './marks.ts';
import { readPublished } from './published.ts';

const PAGES = '/resources/';
const TOPICS = `${PAGES}topics/`;
const TO_ALL = `<p class="note"><a href="${PAGES}">浏览公开资源</a></p>`;
const FILES = '/api/kelvo/v1/public-resources/files';

/** The public resource centre: plain pages for everybody, signed in or not. */
export function publicPages(api: Api) {
  const page = { access: 'public', raw: true } as const;
  // Sends the address without the slash to the one with it, so that the start page has a single
  // address.
  api.get('/resources', page, ({ reply }) => reply.redirect(PAGES));
  api.get(PAGES, page, async ({ db, reply }) => {
    reply.type('text/html');
    const topics = (await publishedTopics(db)).map(
      ({ slug, publishedTitle, publishedSummary }) => `<li><a href="${TOPICS}${slug}">${escapeHtml(publishedTitle)}</a>
        <div class="note">${escapeHtml(publishedSummary)}</div></li>`,
    );
    // An empty list comes back as an empty string, which lets the `||` further down put a sentence
    // in its place.
    const resources = listOf(await publishedResources(db));
    return htmlPage(
      '公开资源',
      `<p>班主任常用的表格和文档，经审核后公开，登录后可以下载原文件。</p>
      ${topics.length > 0 ? `<h2>专题</h2><ul>${topics.join('')}</ul><h2>全部资源</h2>` : ''}
      ${resources || '<p>还没有公开的资源。</p>'}`,
      true,
    );
  });
  // The fixed segment `topics` wins over the `:slug` of the resource pages, which is one segment
  // long anyway.
  api.get(`${TOPICS}:slug`, { ...page, params: z.object({ slug: z.string() }) }, async ({ db, params, reply }) => {
    const topic = (await publishedTopics(db)).find(({ slug }) => slug === params.slug);
    // Set before the topic is checked, so that the 404 is not stored either and a topic published
    // again shows at once.
    reply.type('text/html').header('cache-control', 'no-store');
    if (!topic) {
      reply.code(404);
      return htmlPage('专题已下架', `<p>这个专题已下架或不存在。</p>${TO_ALL}`, true);
    }
    const { publishedTitle, publishedSummary, publishedResourceIds: ids } = topic;
    // Resources that went offline are missing from the result, so a topic may show fewer than it
    // lists, or none.
    const resources = await publishedResources(db, inArray(publicResources.id, ids));
    // The query does not promise the order of the ids, so the topic's own is restored: with ids
    // [b, a] the rows a and b get the places 1 and 0 and come out as b, a.
    resources.sort((one, other) => ids.indexOf(one.id) - ids.indexOf(other.id));
    const list = listOf(resources) || '<p>专题里的资源已下架。</p>';
    return htmlPage(publishedTitle, `<p>${escapeHtml(publishedSummary)}</p>${list}${TO_ALL}`, true);
  });
  api.get(`${PAGES}:slug`, { ...page, params: z.object({ slug: z.string() }) }, async ({ db, ctx, params, reply }) => {
    const resource = await readPublished(db, params.slug);
    // The page differs between guests and signed-in users at the same address, so no cache may
    // keep it.
    reply.type('text/html').header('cache-control', 'no-store');
    if (!resource) {
      reply.code(404);
      return htmlPage('资源已下架', `<p>这份资源已下架或不存在。</p>${TO_ALL}`, true);
    }
    // Null stands for a guest. A signed-in user without marks gets an object with both flags
    // false, which is truthy and so still counts as signed in.
    const marks = ctx.user ? await readMarks(db, ctx.user.id, resource.id) : null;
    return htmlPage(resource.revision.title, resourceBody(resource, marks), true);
  });
}

function listOf(resources: Awaited<ReturnType<typeof publishedResources>>) {
  // `kindOf` looks up labels in fixed tables, so its result needs no escaping.
  const entries = resources.map(
    ({ slug, revision }) => `<li><a href="${PAGES}${slug}">${escapeHtml(revision.title)}</a>
      <div class="note">${kindOf(revision as RevisionTexts)}</div></li>`,
  );
  return entries.length > 0 ? `<ul>${entries.join('')}</ul>` : '';
}

const kindOf = ({ category, schoolStage }: Pick<RevisionTexts, 'category' | 'schoolStage'>) =>
  `${publicCategories[category]} · ${schoolStages[schoolStage]}`;

/** With the line breaks of who wrote it. */
const paragraph = (text: string) => `<p style="white-space: pre-line">${escapeHtml(text)}</p>`;

/** `marks` are those of who is signed in. */
function resourceBody({ id, slug, revision, files }: PublishedResource, marks: Required<PublicResourceMarks> | null) {
  // Leaves out heading and paragraph together when the text is empty. The title goes in unescaped
  // and must be a literal, as in the calls below.
  const part = (title: string, text: string) => (text ? `<h2>${title}</h2>${paragraph(text)}` : '');
  // Previews are shown as images from the file address for everybody, since that endpoint asks for
  // a login only for originals.
  const previews = files.filter(({ kind }) => kind === 'PREVIEW');
  const originals = files.filter(({ kind }) => kind === 'ORIGINAL');
  // A signed-in user gets the file itself. A guest is sent to the workbench with the file and the
  // slug in the query, so that the download can go on after the login.
  const addressOf = (fileId: string) =>
    marks ? `${FILES}/${fileId}/content` : `/workbench/resources?downloadFile=${fileId}&resource=${slug}`;
  // A guest's sign-in stays in this tab, which knows what she wanted.
  const beside = marks ? ' target="_blank" rel="noopener"' : '';
  // Names the revision as well as the resource, so the tool is opened for the version described on
  // this page; the link appears only if the revision has a tool template.
  const online = `/workbench/tools/duty?resource=${slug}&revision=${revision.id}`;
  // The attributes `data-resource`, `data-signed-in`, `data-file` and `data-mark`, and the empty
  // `error` paragraph, are what a script can hold on to in this markup, so renaming one means
  // looking at `/resource.js` too.
  return `<p class="note">${kindOf(revision)} · 第 ${revision.revisionNo} 版</p>
    ${revision.summary ? paragraph(revision.summary) : ''}
    <div class="row" data-resource="${id}" ${marks ? 'data-signed-in' : ''}>${markButtons(slug, marks)}</div>
    <p id="error" role="alert"></p>
    ${previews.map((file) => `<p><img src="${FILES}/${file.id}/content" alt="${escapeHtml(file.alt)}"></p>`).join('')}
    <h2>原文件</h2>
    <ul>${originals
      .map(
        ({ id: fileId, name, size }) =>
          `<li><a href="${addressOf(fileId)}"${beside} data-file="${fileId}">${escapeHtml(name)}</a>（${formatFileSize(size)}${marks ? '' : '，登录后下载'}）</li>`,
      )
      .join('')}</ul>
    ${revision.toolTemplate ? `<p><a class="button" href="${online}">在线使用值日表</a></p>` : ''}
    ${part('包含字段', revision.fieldSummary)}
    ${part('使用步骤', revision.usageSteps)}
    ${part('本版变化', revision.changeNote)}
    ${part('署名', revision.attribution)}
    ${part('使用许可', revision.usageLicense)}
    ${TO_ALL}
    <script type="module" src="/resource.js"></script>`;
}

function markButtons(slug: string, marks: Required<PublicResourceMarks> | null) {
  // A guest has nothing to toggle, so she gets a single link to the login that carries the slug.
  if (!marks)
    return `<a class="button secondary" href="/workbench/resources?openResource=${slug}">登录后收藏或关注</a>`;
  // `mark` is a key of the contract's marks, so a button's `data-mark` is the very name that the
  // marks endpoint takes in its body. `aria-pressed` becomes the text true or false.
  const button = (mark: keyof PublicResourceMarks, label: string) =>
    `<button type="button" class="secondary" data-mark="${mark}" aria-pressed="${marks[mark]}">${label}</button>`;
  return button('bookmarked', '收藏') + button('following', '关注更新');
}
