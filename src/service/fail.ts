/** A refusal meant for people: the message is Chinese and shown as it is. */
export class Refusal extends Error {
  readonly status: number;
  readonly code: string;
  readonly details: unknown;

  constructor(status: number, code: string, message: string, details?: unknown) {
    super(message);
    this.status = status;
    this.code = code;
    this.details = details;
  }
}

/** `details` that offer something in place of what is refused, to whoever has followed a link there. */
export interface WayOn {
  wayOn: { href: string; label: string };
}

export function fail(status: number, code: string, message: string, details?: unknown): never {
  throw new Refusal(status, code, message, details);
}

/** What several places refuse alike: `fail(...NO_RIGHT)`. */
export const NO_RIGHT = [403, 'FORBIDDEN', '这项操作需要班主任或学校管理员授权'] as const;
export const NOT_HERE = [404, 'NOT_FOUND', '没有找到这项内容，可能已被删除，请刷新后重试'] as const;
export const TOO_LARGE = [413, 'TOO_LARGE', '内容太大，没有提交，请精简或分次提交'] as const;
export const TOO_MANY_REQUESTS = [429, 'TOO_MANY_REQUESTS', '操作太频繁，请稍后重试'] as const;
export const DISK_FULL = [507, 'DISK_FULL', '服务器磁盘已满，内容没有保存，请联系系统管理员'] as const;

/** For what a page still shows, or an old link names. */
export function notFound(what: string): never {
  return fail(404, 'NOT_FOUND', `${what}不存在，可能已被删除，请刷新后重试`);
}

/** For `.catch`: who may not see one part of an answer gets the others. */
export function nullIfForbidden(error: unknown): null {
  if (error instanceof Refusal && error.status === 403) return null;
  throw error;
}

/** For what can't be done as things stand by now: somebody was faster, or a step came too late. */
export function conflict(message: string, details?: unknown): never {
  return fail(409, 'RESOURCE_STATE_CONFLICT', message, details);
}
