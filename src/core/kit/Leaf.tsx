import { classNames } from './class-names.ts';

/** The leaf means here, or now. `className` gives its size and place. */
export function Leaf({ className }: { className: string }) {
  return <span aria-hidden="true" className={classNames('shrink-0 rounded-[0_100%] bg-leaf', className)} />;
}
