import type { ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** A small way beside a field's label. What can be touched is larger than the words. */
export function FieldLink(props: { className?: string; onClick: () => void; children: ReactNode }) {
  return (
    <button
      type="button"
      onClick={props.onClick}
      className={classNames('text-primary text-small', props.className ?? 'relative')}
    >
      <span aria-hidden="true" className="absolute -inset-x-2 -inset-y-2.5" />
      {props.children}
    </button>
  );
}
