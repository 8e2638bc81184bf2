/*
 * Draws one member of the directory as a list row: picture, name, source, contact details, units
 * and the actions open to the viewer. Those actions are read from the entry's own allowedActions,
 * so two rows in the same list may offer different buttons. The work itself is done by the
 * directory object shared with the page; the row keeps no state.
 */
import { X } from 'lucide-react';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { once } from '#core/kit/once.ts';
import { StatusBadge, Tag } from '#core/kit/StatusBadge.tsx';
import { type DirectoryEntry, directorySourceLabels } from '../../contract/directory.ts';
import type { Directory } from './use-directory.ts';

export function EntryRow({
  entry,
  directory: { isBusy, open, archive, detach },
}: {
  entry: DirectoryEntry;
  /**
   * isBusy in it is shared by the whole page, so a write begun on one row disables the actions of
   * all rows.
   */
  directory: Directory;
}) {
  const { displayName, title, staffNo, email, phone, avatarUrl, source, linkedUserId, units, allowedActions } = entry;
  // Takes any string, so a misspelt action gives no type error and simply hides its control.
  const may = (action: string) => allowedActions.includes(action);
  // The picture falls back to the last two characters of the trimmed name: '欧阳小明' gives '小明', and
  // a blank name '成员'. filter(Boolean) drops missing parts before the join, so a phone without an
  // email leaves no stray dot. Detaching acts on one membership, not on the member, who may be in
  // several units or none. Where neither editing nor archiving is allowed, the last box has no
  // children and empty:hidden takes it out of the layout.
  return (
    <li className="flex items-center gap-3 border-line border-t px-5 py-3 first:border-t-0 max-md:flex-wrap max-md:px-4">
      <AvatarImage
        src={avatarUrl}
        seed={displayName}
        fallback={displayName.trim().slice(-2) || '成员'}
        alt=""
        className="size-10"
      />
      <div className="grid min-w-0 flex-1 items-center gap-x-6 gap-y-1 xl:grid-cols-[minmax(0,2fr)_minmax(0,3fr)]">
        <div>
          <p className="flex flex-wrap items-center gap-2">
            <span className="font-semibold text-ink">{displayName}</span>
            <span className="text-ink-3 text-note">{directorySourceLabels[source]}</span>
            {linkedUserId ? <StatusBadge tone="success">已激活</StatusBadge> : null}
          </p>
          <p className="text-small">{[title, staffNo].filter(Boolean).join(' · ') || '未填写职务'}</p>
        </div>
        <div>
          {phone || email ? (
            <p className="break-all text-ink-3 text-note">{[phone, email].filter(Boolean).join(' · ')}</p>
          ) : null}
          <p className="flex flex-wrap gap-1.5">
            {units.length === 0 ? <Tag>未分配部门</Tag> : null}
            {units.map((membership) => (
              <Tag key={membership.membershipId} className={may('MANAGE_UNITS') ? 'pr-0.5' : undefined}>
                {membership.name}
                {membership.isPrimary ? ' · 主部门' : ''}
                {may('MANAGE_UNITS') ? (
                  <button
                    type="button"
                    aria-label={`移除 ${membership.name} 归属`}
                    disabled={isBusy}
                    onClick={once(() => void detach(membership))}
                    className="ml-0.5 grid size-5 place-items-center rounded-stamp hover:text-bad max-md:size-7"
                  >
                    <X className="size-3" />
                  </button>
                ) : null}
              </Tag>
            ))}
          </p>
        </div>
      </div>
      <div className="flex gap-1 max-md:w-full max-md:justify-end empty:hidden">
        {may('UPDATE') ? (
          <Button variant="ghost" size="sm" disabled={isBusy} onClick={() => open(entry)}>
            编辑
          </Button>
        ) : null}
        {may('ARCHIVE') ? (
          <ConfirmButton
            variant="ghost"
            size="sm"
            disabled={isBusy}
            confirmText="确认归档成员？"
            onConfirm={() => void archive(entry)}
          >
            归档
          </ConfirmButton>
        ) : null}
      </div>
    </li>
  );
}
