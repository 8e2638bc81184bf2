export type Registry<Row extends { id: string }> = {
  readonly all: readonly Readonly<Row>[];
  get(id: string): Readonly<Row> | undefined;
  has(id: string): boolean;
};

/** Turns a table written into the program into a fixed, ordered catalogue. An id that appears twice stops the start. */
export function createRegistry<Row extends { id: string }>(name: string, rows: readonly Row[]): Registry<Row> {
  const byId = new Map<string, Readonly<Row>>();
  for (const row of rows) {
    if (byId.has(row.id)) throw new Error(`${name} contains duplicate id "${row.id}"`);
    byId.set(row.id, Object.freeze({ ...row }));
  }
  return Object.freeze({
    all: Object.freeze([...byId.values()]),
    get: (id: string) => byId.get(id),
    has: (id: string) => byId.has(id),
  });
}
