import type { FastifyInstance } from 'fastify';
import type { Db } from './database/db.ts';
import { escapeHtml, htmlPage } from './html-page.ts';
import { listOutbox } from './outbox.ts';

const withLinks = (html: string) => html.replace(/https?:\/\/[\w.:/?=&;%#+~-]+/g, '<a href="$&">$&</a>');

export function serveOutbox(server: FastifyInstance, db: Db) {
  server.get('/dev/outbox.json', () => listOutbox(db));

  server.get('/dev/outbox', async (_request, reply) => {
    const time = new Intl.DateTimeFormat('zh-CN', { timeStyle: 'medium', timeZone: 'Asia/Shanghai' });
    const rows = (await listOutbox(db)).map(
      ({ at, recipient, text }) =>
        `<tr><td>${time.format(at)}</td><td>${escapeHtml(recipient)}</td><td>${withLinks(escapeHtml(text))}</td></tr>`,
    );
    const table = `<table><tr><th>时间</th><th>收件人</th><th>内容</th></tr>${rows.join('')}</table>`;
    const intro = '<p>这台电脑没有连接短信、邮件和群机器人，发出的内容都在这里。页面每 3 秒刷新。</p>';
    const page = htmlPage('本地收件箱', intro + (rows.length > 0 ? table : '<p>还没有内容。</p>'));
    return reply.type('text/html').send(page.replace('<head>', '<head><meta http-equiv="refresh" content="3">'));
  });
}
