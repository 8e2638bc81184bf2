import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify';
import { databaseErrorCode, isDatabaseLost } from './database/transaction.ts';
import { DISK_FULL, Refusal, TOO_LARGE, TOO_MANY_REQUESTS, type WayOn } from './fail.ts';
import { escapeHtml, htmlPage } from './html-page.ts';
import { logError } from './log.ts';

const hasWayOn = (details: unknown): details is WayOn =>
  typeof details === 'object' && details !== null && 'wayOn' in details;

/** For whoever follows a link, as to a file: she sees the answer itself. */
function failurePage({ status, message, details }: Refusal) {
  const isWayOn = hasWayOn(details);
  const back = { href: '/workbench/', label: status === 401 && !isWayOn ? '登录课岚网' : '返回课岚网' };
  const ways = isWayOn ? [details.wayOn, back] : [back];
  const links = ways.map(
    ({ href, label }, index) =>
      `<a class="button${index > 0 ? ' secondary' : ''}" href="${escapeHtml(href)}">${escapeHtml(label)}</a>`,
  );
  return htmlPage(
    status === 401 ? '需要登录' : '无法打开',
    `<p>${escapeHtml(message)}</p><div class="row">${links.join('')}</div>`,
  );
}

/** Stand in the log already, with what caused them. */
const LOGGED = new Set(['DISK_FULL', 'NOT_SENT']);

/**
 * Writes every failed answer, to a browser that opens it as a page. What was not meant for people is logged and told as an
 * unexpected failure.
 */
export function answerFailure(error: FastifyError, request: FastifyRequest, reply: FastifyReply) {
  const refusal = refusalFor(error);
  const { status, code, message, details } = refusal;
  if (status >= 500 && !LOGGED.has(code)) logError(error, request);
  if (request.method === 'GET' && request.headers.accept?.includes('text/html')) {
    return reply.status(status).type('text/html; charset=utf-8').send(failurePage(refusal));
  }
  return reply.status(status).send({ ok: false, error: { code, message, requestId: request.id, details } });
}

/** PostgreSQL's codes for a value that cannot be what the column wants, as a broken id in an address. */
const MALFORMED_VALUE = /^22/;
const NO_SPACE_LEFT = '53100';
/** JSON that is nested thousands deep can be read, but never written down again. */
const isNestedTooDeep = (error: Error) => error instanceof RangeError && /call stack/.test(error.message);

function refusalFor(error: FastifyError): Refusal {
  if (error instanceof Refusal) return error;
  const databaseCode = databaseErrorCode(error) ?? '';
  if (isDatabaseLost(error)) return new Refusal(503, 'DATABASE_UNAVAILABLE', '数据服务正在恢复，请稍后重试');
  if (databaseCode === NO_SPACE_LEFT || (error as NodeJS.ErrnoException).code === 'ENOSPC')
    return new Refusal(...DISK_FULL);
  if (error.statusCode === 413) return new Refusal(...TOO_LARGE);
  if (error.statusCode === 429) return new Refusal(...TOO_MANY_REQUESTS);
  if (MALFORMED_VALUE.test(databaseCode) || (error.statusCode ?? 500) < 500 || isNestedTooDeep(error)) {
    return new Refusal(400, 'INVALID_INPUT', '提交的内容格式不正确，请检查后重试');
  }
  return new Refusal(500, 'UNEXPECTED', '服务出现意外问题，请稍后重试');
}
