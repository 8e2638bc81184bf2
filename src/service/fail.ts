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

/** For `.catch`: who may not see one part of an answer gets the others. */
export function nullIfForbidden(error: unknown): null {
  if (error instanceof Refusal && error.status === 403) return null;
  throw error;
}

/** For what can't be done as things stand by now: somebody was faster, or a step came too late. */
export function conflict(message: string, details?: unknown): never {
  return fail(409, 'RESOURCE_STATE_CONFLICT', message, details);
}
