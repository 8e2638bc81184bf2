/*
 * Shows a star that is filled for a favourite and reports the opposite state on a click; the state
 * itself stays with the caller.
 */
import { Star } from 'lucide-react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';

export function FavouriteButton({
  isFavourite,
  onChange,
}: {
  isFavourite: boolean;
  onChange: (isFavourite: boolean) => void;
}) {
  return (
    <IconButton label={isFavourite ? '取消收藏' : '收藏'} onClick={() => onChange(!isFavourite)}>
      <Star className={classNames(isFavourite && 'fill-current text-warn')} />
    </IconButton>
  );
}
