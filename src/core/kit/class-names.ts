/** Joins class names and leaves out what is absent. A caller's `className` places a component; it never restyles it. */
export function classNames(...names: (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}
