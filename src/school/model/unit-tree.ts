import type { DirectoryUnit } from '../contract/directory.ts';

const names = new Intl.Collator('zh-CN');

/**
 * The units in the order of a tree, each with its depth. Whose parent is not among them stands at the top; units that
 * name each other as parent come last.
 */
export function flattenUnitTree(units: readonly DirectoryUnit[]): { unit: DirectoryUnit; depth: number }[] {
  const ids = new Set(units.map(({ id }) => id));
  const childrenOf = (parentId: string | null) =>
    units
      .filter(({ parentUnitId }) => (parentUnitId && ids.has(parentUnitId) ? parentUnitId : null) === parentId)
      .sort((a, b) => a.sortOrder - b.sortOrder || names.compare(a.name, b.name));
  const flat: { unit: DirectoryUnit; depth: number }[] = [];
  const walk = (parentId: string | null, depth: number) => {
    for (const unit of childrenOf(parentId)) {
      flat.push({ unit, depth });
      walk(unit.id, depth + 1);
    }
  };
  walk(null, 0); // a circle hangs on no root, so that this ends
  const reached = new Set(flat.map(({ unit }) => unit.id));
  return [...flat, ...units.filter(({ id }) => !reached.has(id)).map((unit) => ({ unit, depth: 0 }))];
}
