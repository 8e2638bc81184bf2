import { DrizzleQueryError } from 'drizzle-orm';
import type { FastifyRequest } from 'fastify';

/**
 * Writes down a failure that nobody expected. Addresses, bodies and values of queries may name people or hold tokens:
 * only the route, the query's text and the places in the code are kept.
 */
export function logError(error: unknown, request?: FastifyRequest) {
  const route = request && `${request.method} ${request.routeOptions.url ?? '?'} ${request.id}`;
  console.error([new Date().toISOString(), route, describe(error)].filter(Boolean).join(' '));
}

function describe(error: unknown): string {
  if (!(error instanceof Error)) return 'Something was thrown that is no error';
  const places = error.stack?.slice(error.stack.indexOf('\n    at ')) ?? '';
  if (!(error instanceof DrizzleQueryError)) return `${error.name}: ${error.message}${places}`;
  // PostgreSQL's own message can quote a value: "invalid input syntax for type uuid: …".
  const { code, constraint } = (error.cause ?? {}) as { code?: string; constraint?: string };
  return `Query failed with ${code ?? 'a lost connection'} ${constraint ?? ''}\n    ${error.query}${places}`;
}
