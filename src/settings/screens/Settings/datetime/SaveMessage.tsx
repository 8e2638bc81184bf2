import { classNames } from '#core/kit/class-names.ts';

/** What a save came to. A success begins with ✓. */
export function SaveMessage({ children, className }: { children: string; className?: string }) {
  return (
    <p
      role="status"
      className={classNames('text-small', children.startsWith('✓') ? 'text-good' : 'text-bad', className)}
    >
      {children}
    </p>
  );
}
