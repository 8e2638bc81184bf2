import { classNames } from './class-names.ts';

/** The person's picture, or the first character of the name. The name itself stands beside it, so it isn't read out. */
export function Avatar({
  name,
  src,
  size = 28,
  className,
}: {
  name: string;
  src?: string | null;
  size?: 28 | 36 | 44 | 56 | 80;
  className?: string;
}) {
  const place = classNames('shrink-0 rounded-full', className);
  if (src) return <img src={src} alt="" width={size} height={size} className={classNames(place, 'object-cover')} />;
  return (
    <span
      aria-hidden="true"
      style={{ width: size, height: size, fontSize: Math.round(size * 0.4) }}
      className={classNames(
        place,
        'inline-grid select-none place-items-center bg-primary-soft font-semibold text-primary leading-none',
      )}
    >
      {[...name.trim()][0]}
    </span>
  );
}
