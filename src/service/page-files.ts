import { readdir, readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { Readable } from 'node:stream';
import { constants, createGzip } from 'node:zlib';
import files from '@fastify/static';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { FirstAnswer } from '#core/request/first-answers.ts';
import { contentPolicy } from './content-policy.ts';
import { fail } from './fail.ts';
import { logError } from './log.ts';
import { PROJECT_FOLDER } from './settings.ts';
import { seemsOnThisMachine } from './this-machine.ts';

const WORKBENCH = join(PROJECT_FOLDER, 'dist/workbench');
/** Has the scripts of the version before this one, for pages that have been open since. */
const EARLIER_WORKBENCH = join(PROJECT_FOLDER, 'dist/earlier-workbench');
const HUSH_GROVE = join(PROJECT_FOLDER, 'dist/hush-grove');
const PLAIN_PAGES = join(PROJECT_FOLDER, 'site');

/** Addresses that people were given without the workbench's own path before them. */
const OF_THE_WORKBENCH = ['/', '/sso', '/sso/*', '/profile-access/confirm', '/grade-access/confirm'];

/** Hashed files stay for good, everything else is asked for again. The build has compressed them already. */
const built = {
  preCompressed: true,
  cacheControl: false,
  decorateReply: false,
  redirect: true,
  setHeaders(response: { setHeader(name: string, value: string): void }, path: string) {
    const isHashed = /[\\/]assets[\\/]/.test(path);
    response.setHeader('cache-control', isHashed ? 'public, max-age=31536000, immutable' : 'no-cache');
    response.setHeader('vary', 'accept-encoding');
  },
};

/** What the page that somebody opens will ask for, answered before it asks. */
type AnswerAhead = (request: FastifyRequest) => Promise<FirstAnswer[]>;

export async function servePages(server: FastifyInstance, answerAhead: AnswerAhead) {
  const sendPage = (request: FastifyRequest, reply: FastifyReply) => sendWorkbench(answerAhead, request, reply);
  const policy = await contentPolicy([WORKBENCH, HUSH_GROVE, PLAIN_PAGES]);
  server.addHook('onSend', async ({ url }, reply) => {
    if (!String(reply.getHeader('content-type')).startsWith('text/html')) return;
    reply.header('referrer-policy', 'same-origin');
    // The stand-ins for what isn't connected, which open on this machine alone, have scripts of their own.
    if (!url.startsWith('/dev/')) reply.header('content-security-policy', policy);
  });
  for (const path of OF_THE_WORKBENCH) {
    server.get(path, (request, reply) => reply.redirect(`/workbench${request.url}`));
  }
  server.get('/workbench', ({ url }, reply) => reply.redirect(url.replace('/workbench', '/workbench/')));
  server.get('/student/login', (request, reply) =>
    reply.redirect(seemsOnThisMachine(request) ? request.url.replace('/student/login', '/dev/student') : '/student/'),
  );
  await server.register(files, { root: PLAIN_PAGES, extensions: ['html', 'js'], redirect: true });
  server.get('/kelvo-favicon.png', (_request, reply) => reply.sendFile('kelvo-favicon.png', WORKBENCH));
  await server.register(files, { ...built, root: HUSH_GROVE, prefix: '/hush-grove' });
  await server.register(
    async (workbench) => {
      await workbench.register(files, { ...built, root: WORKBENCH, decorateReply: true, prefix: '/', index: false });
      const earlier = await readdir(join(EARLIER_WORKBENCH, 'assets')).catch((): string[] => []);
      workbench.get('/', { prefixTrailingSlash: 'slash' }, sendPage);
      workbench.setNotFoundHandler((request, reply) => {
        // A missing script answered with the page would be taken for a broken script instead of an old version.
        if (isPage(request)) return sendPage(request, reply);
        const name = basename(request.url);
        if (earlier.includes(name)) return reply.sendFile(`assets/${name}`, EARLIER_WORKBENCH);
        return fail(404, 'NOT_FOUND', '没有找到请求的文件');
      });
    },
    { prefix: '/workbench' },
  );
}

const isPage = ({ method, url }: FastifyRequest) =>
  /^(GET|HEAD)$/.test(method) && !url.startsWith('/workbench/assets/');

/** In the head of the page: the dashboard is drawn with the frame, any other page follows it. */
const DASHBOARD_SCRIPTS = /<link [^>]*data-dashboard[^>]*>/g;

/** The page, and behind it the answers to its first questions: they are looked up while the browser fetches the scripts. */
async function sendWorkbench(answerAhead: AnswerAhead, request: FastifyRequest, reply: FastifyReply) {
  const file = await readFile(join(WORKBENCH, 'index.html'), 'utf8');
  const page = /^\/workbench\/(\?|$)/.test(request.url) ? file : file.replaceAll(DASHBOARD_SCRIPTS, '');
  const end = page.indexOf('</body>');
  async function* parts() {
    yield page.slice(0, end);
    const answers = await answerAhead(request).catch((error) => {
      logError(error, request);
      return [];
    });
    // No text of a teacher's may end the element that holds it.
    const json = JSON.stringify(answers).replaceAll('<', '\\u003c');
    yield `<script type="application/json" id="first-answers">${json}</script>${page.slice(end)}`;
  }
  // Never kept by the browser: whoever goes back after signing out must not find it.
  reply.headers({ 'cache-control': 'no-store', 'content-type': 'text/html; charset=utf-8', vary: 'accept-encoding' });
  if (request.method === 'HEAD') return reply.send();
  if (!/\bgzip\b/.test(String(request.headers['accept-encoding']))) return reply.send(Readable.from(parts()));
  reply.header('content-encoding', 'gzip');
  return reply.send(Readable.from(parts()).pipe(createGzip({ flush: constants.Z_SYNC_FLUSH })));
}
