import type { FastifyInstance } from 'fastify';
import type { Db } from './database/db.ts';
import { escapeHtml, htmlPage } from './html-page.ts';
import { listOutbox } from './outbox.ts';
import { readSettings } from './settings.ts';

const withLinks = (html: string) => html.replace(/https?:\/\/[\w.:/?=&;%#+~-]+/g, '<a href="$&">$&</a>');

/** What comes here, and what people get themselves. */
function introduction() {
  const { sms, mail } = readSettings();
  const here = [sms ? '' : '短信', mail ? '' : '邮件'].filter(Boolean).join('和');
  const ways = here
    ? `这台电脑没有接通${here}，要发出的${here}都在这里。`
    : '短信和邮件已接通，直接发给收件人，不在这里显示。';
  return `<p>${ways}发给试用群机器人的消息也在这里。页面每 3 秒刷新。</p>`;
}

export function serveOutbox(server: FastifyInstance, db: Db) {
  server.get('/dev/outbox.json', () => listOutbox(db));

  server.get('/dev/outbox', async (_request, reply) => {
    const time = new Intl.DateTimeFormat('zh-CN', { timeStyle: 'medium', timeZone: 'Asia/Shanghai' });
    const rows = (await listOutbox(db)).map(
      ({ at, recipient, text }) =>
        `<tr><td>${time.format(at)}</td><td>${escapeHtml(recipient)}</td><td>${withLinks(escapeHtml(text))}</td></tr>`,
    );
    const table = `<table><tr><th>时间</th><th>收件人</th><th>内容</th></tr>${rows.join('')}</table>`;
    const page = htmlPage('本地收件箱', introduction() + (rows.length > 0 ? table : '<p>还没有内容。</p>'));
    return reply.type('text/html').send(page.replace('<head>', '<head><meta http-equiv="refresh" content="3">'));
  });
}
