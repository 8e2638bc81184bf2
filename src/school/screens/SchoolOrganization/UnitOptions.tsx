import type { Directory } from './use-directory.ts';

const INDENT = '　';

/** The departments as options: a list of the browser's own knows no other indentation. */
export function UnitOptions({ tree }: Pick<Directory, 'tree'>) {
  return tree.map(({ unit, depth }) => (
    <option key={unit.id} value={unit.id}>
      {INDENT.repeat(depth) + unit.name}
    </option>
  ));
}
