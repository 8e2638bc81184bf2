/*
 * Shows the user's card and owns what it opens: whether the panel is up, and which account dialog
 * is shown. The panel and the dialogs are loaded lazily, and pointing at the card or focusing it
 * fetches the panel ahead of the click. The panel reports back through onClose and onDialog, while
 * a press outside, focus moving elsewhere and Escape close it from here. The dialog is state of
 * its own, so it outlives the panel that asked for it.
 */
import { Ellipsis, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { once } from '#core/kit/once.ts';
import { lazy } from '#core/lazy.tsx';
import { preloadOnPointing } from '../navigation/NavEntryLink.tsx';
import type { AccountDialogName } from './AccountDialogs.tsx';
import { OwnAvatar } from './OwnAvatar.tsx';
import { useOwnName } from './use-own-name.ts';

interface AccountMenuProps {
  canInviteTeachers: boolean;
  /** In the collapsed sidebar the card is the picture alone. */
  compact?: boolean;
  /** Called when the menu leads to another page. */
  onNavigate?: () => void;
}

/**
 * The other import of AccountDialogs.tsx in here is type-only; a static import of a value from
 * either module would pull it into this chunk and undo the lazy loading.
 */
const AccountPanel = lazy(async () => (await import('./AccountPanel.tsx')).AccountPanel);
const AccountDialogs = lazy(async () => (await import('./AccountDialogs.tsx')).AccountDialogs);

/** The signed-in user's card at the foot of the navigation, and the menu above it. */
export function AccountMenu({ compact = false, ...menu }: AccountMenuProps) {
  const [open, setOpen] = useState(false);
  const [dialog, setDialog] = useState<AccountDialogName>();
  const box = useRef<HTMLDivElement>(null);
  const card = useRef<HTMLButtonElement>(null);
  const name = useOwnName();
  const preloadSettings = preloadOnPointing('settings');
  // One handler serves both pointer and focus. A failed preload is swallowed because it is only a
  // head start, and no one has asked for the panel yet.
  const preload = () => {
    preloadSettings.onFocus();
    void AccountPanel.preload().catch(() => undefined);
  };

  // The listener exists only while the menu is open. The card lies inside box, so pressing it does
  // not close the menu here; otherwise the click that follows would find it closed and open it
  // again.
  useEffect(() => {
    if (!open) return;
    const onPointerDown = (event: PointerEvent) => {
      if (!box.current?.contains(event.target as Node)) setOpen(false);
    };
    document.addEventListener('pointerdown', onPointerDown);
    return () => document.removeEventListener('pointerdown', onPointerDown);
  }, [open]);

  // Takes focus back to the card, since the focused menu item is about to vanish. The closings by
  // outside press and by blur skip this, because there the user is already on her way elsewhere.
  function close(): void {
    setOpen(false);
    card.current?.focus();
  }

  const Sign = open ? X : Ellipsis;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches over the card and its menu
    <div
      ref={box}
      className="relative"
      onKeyDown={(event) => {
        // With the menu closed, Escape passes through untouched. With it open, the key is used up
        // here, so that React handlers further out do not close something of their own as well.
        if (event.key !== 'Escape' || !open) return;
        event.stopPropagation();
        close();
      }}
      onBlur={({ relatedTarget }) => {
        // relatedTarget is null when focus goes to nothing, as when the window loses it, and then
        // the menu stays open.
        if (relatedTarget && !box.current?.contains(relatedTarget)) setOpen(false);
      }}
    >
      {open ? (
        <AccountPanel
          {...menu}
          onClose={close}
          onDialog={(next) => {
            close();
            setDialog(next);
          }}
        />
      ) : null}
      <button
        ref={card}
        type="button"
        aria-label="打开个人信息与设置"
        aria-haspopup="menu"
        aria-expanded={open}
        data-settings-return-focus
        onPointerEnter={preload}
        onFocus={preload}
        onClick={once(() => setOpen(!open))}
        className={classNames(
          'flex h-13 w-full items-center gap-2.5 rounded-sheet border border-line bg-sheet text-body text-ink transition-colors hover:border-line-strong',
          compact ? 'justify-center' : 'px-2.5',
        )}
      >
        <OwnAvatar className="size-9" />
        {compact ? null : (
          <>
            <span className="min-w-0 truncate">{name}</span>
            <Sign aria-hidden="true" className="ml-auto text-ink-2" />
          </>
        )}
      </button>
      {dialog ? <AccountDialogs name={dialog} onClose={() => setDialog(undefined)} /> : null}
    </div>
  );
}
