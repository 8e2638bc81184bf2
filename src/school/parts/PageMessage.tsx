import { classNames } from '#core/kit/class-names.ts';

/**
 * What happened last; it stays in sight however far down one is. First in a column with `gap-4` it stands beside the
 * page's path, where it moves nothing.
 */
export function PageMessage({ children, besidePath }: { children: string; besidePath: boolean }) {
  return (
    <p
      role="status"
      className={classNames(
        'sticky top-(--top-bar) z-10 bg-canvas py-1 text-ink text-small empty:sr-only max-md:px-4',
        besidePath && 'md:-mt-11 md:max-w-1/2 md:self-end md:pl-3 md:text-right',
      )}
    >
      {children}
    </p>
  );
}
