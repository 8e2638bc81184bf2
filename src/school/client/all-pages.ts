/** Reads a list to its end: while a page comes back full, there may be another. */
export async function readAllPages<Row>(size: number, read: (page: string) => Promise<Row[]>): Promise<Row[]> {
  const rows: Row[] = [];
  for (;;) {
    const page = await read(`limit=${size}&offset=${rows.length}`);
    rows.push(...page);
    if (page.length < size) return rows;
  }
}
