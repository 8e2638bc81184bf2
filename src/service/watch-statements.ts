import pg from 'pg';

type Query = (...parameters: unknown[]) => unknown;

/** For tests and benches: every statement to a database from now on, and how long its answer took. */
export function watchStatements() {
  const statements: { text: string; ms: number }[] = [];
  const client = pg.Client.prototype as unknown as { query: Query };
  const { query } = client;
  client.query = function (...parameters) {
    const [statement] = parameters as [string | { text: string }];
    const text = typeof statement === 'string' ? statement : statement.text;
    const from = performance.now();
    const note = () => statements.push({ text, ms: performance.now() - from });
    const last = parameters.findLastIndex((parameter) => typeof parameter === 'function');
    if (last < 0) return (query.apply(this, parameters) as Promise<unknown>).finally(note);
    const answer = parameters[last] as Query;
    return query.apply(
      this,
      parameters.map((parameter, index) =>
        index === last ? (...result: unknown[]) => [note(), answer(...result)] : parameter,
      ),
    );
  };
  return statements;
}
