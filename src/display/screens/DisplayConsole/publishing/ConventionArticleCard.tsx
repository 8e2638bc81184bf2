import { Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import type { useContextMenu } from '#core/kit/ContextMenu.tsx';
import { articleLabel, type ConventionArticle, subitemLabel } from '../../../model/convention.ts';

export function ConventionArticleCard({
  article: { content, subitems },
  index,
  isEdited,
  opensMenu,
  onRemove,
  children,
}: {
  article: ConventionArticle;
  index: number;
  isEdited: boolean;
  opensMenu: ReturnType<ReturnType<typeof useContextMenu<string>>['on']>;
  onRemove: () => void;
  /** The editor of its subitems. */
  children: ReactNode;
}) {
  const label = articleLabel(index);
  return (
    <li className="group relative">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div
        role="group"
        aria-label={`${label}，右键设置子项目`}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the menu key opens its menu
        tabIndex={0}
        {...opensMenu}
        className="flex gap-3 py-2 pr-12 pl-3 focus-visible:-outline-offset-2"
      >
        <span className="shrink-0 font-semibold text-ink">{label}</span>
        <div className="min-w-0 flex-1">
          <p className="whitespace-pre-wrap break-words text-ink">{content}</p>
          {subitems.map((text, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are what stands at a place
            <p key={place} className="break-words text-small">
              {subitemLabel(place)}
              {text}
            </p>
          ))}
        </div>
      </div>
      <IconButton
        once
        size="icon-sm"
        label={`删除${label}`}
        onClick={onRemove}
        className="absolute top-1.5 right-2 md:not-group-hover:not-group-focus-within:opacity-0"
      >
        <Trash2 />
      </IconButton>
      {isEdited ? children : null}
    </li>
  );
}
