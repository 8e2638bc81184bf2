/*
 * A menu that opens from a button, with the items to put in it. Menu keeps its open state through
 * useFloatingTrigger and draws the button at once, while the popup waits for parts that are loaded
 * separately. Until those are there, FloatingMissing takes the popup's place and can show a failed
 * load. The items fetch the same parts themselves, because they are built from the same library as
 * the popup around them. On closing, the focus returns to the button unless something outside the
 * menu has already taken it.
 */
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { classNames } from './class-names.ts';
import { FloatingMissing } from './FloatingMissing.tsx';
import { type FloatingTrigger, useFloatingParts, useFloatingTrigger } from './floating.ts';
import { floatingBox } from './Popover.tsx';

/** Actions behind a button. The destructive one comes last, below a MenuLine. */
export function Menu({
  trigger,
  align = 'end',
  children,
}: {
  trigger: FloatingTrigger;
  align?: 'start' | 'end';
  children: ReactNode;
}) {
  // `button` is rendered outside the popup and `anchor` is what the popup is placed against and
  // gives the focus back to.
  const { open, setOpen, button, anchor, onOpenChange } = useFloatingTrigger(trigger, 'menu');
  const parts = useFloatingParts(open);
  return (
    <>
      {button}
      {parts ? (
        <parts.BaseMenu.Root open={open} onOpenChange={onOpenChange} modal={false}>
          <parts.BaseMenu.Portal>
            <parts.BaseMenu.Positioner
              anchor={anchor}
              align={align}
              sideOffset={4}
              collisionPadding={8}
              className="z-60"
            >
              <parts.BaseMenu.Popup
                finalFocus={() => isFocusFree() && anchor.current}
                className={classNames(floatingBox, 'max-h-(--available-height) min-w-40 overflow-y-auto p-1')}
              >
                {children}
              </parts.BaseMenu.Popup>
            </parts.BaseMenu.Positioner>
          </parts.BaseMenu.Portal>
        </parts.BaseMenu.Root>
      ) : (
        <FloatingMissing wanted={open} onClose={() => setOpen(false)} />
      )}
    </>
  );
}

/** The dialog that an item has opened keeps the focus while the menu still fades. */
function isFocusFree(): boolean {
  const { activeElement } = document;
  // Free when nothing, the body or something inside a menu has the focus. Otherwise `finalFocus`
  // yields false and the focus stays where it is, for example in a dialog.
  return !activeElement || activeElement === document.body || activeElement.closest('[role=menu]') !== null;
}

/**
 * Base UI sets these data attributes. `data-highlighted` follows both pointer and arrow keys, so
 * one style serves both.
 */
const itemLook =
  'flex h-control w-full cursor-pointer select-none items-center gap-2 rounded-stamp px-2.5 text-body outline-none ' +
  'data-highlighted:bg-sunken data-disabled:cursor-default data-disabled:text-ink-3';

/** With `to` it leads to a page, else it does `onClick`. `checked` makes it one of several choices, of which one is on. */
export function MenuItem({
  to,
  onClick,
  danger = false,
  disabled = false,
  checked,
  children,
}: {
  to?: string;
  onClick?: () => void;
  danger?: boolean;
  disabled?: boolean;
  /**
   * Undefined makes a plain item; false makes an unchosen radio item. The two are not
   * interchangeable.
   */
  checked?: boolean;
  children: ReactNode;
}) {
  // Asks with true, as an item is there only to be shown. Inside Menu the parts have already
  // arrived, so null is the exception.
  const parts = useFloatingParts(true);
  if (!parts) return null;
  const look = classNames(itemLook, danger ? 'text-bad' : 'text-ink');
  // A link keeps `onClick`, which runs along with the navigation; `disabled` and `checked` apply
  // only to the item without `to`.
  if (to) {
    return (
      <parts.BaseMenu.LinkItem closeOnClick onClick={onClick} className={look} render={<Link to={to} />}>
        {children}
      </parts.BaseMenu.LinkItem>
    );
  }
  // An unchosen radio item keeps an invisible check mark, so its width doesn't change when it is
  // chosen.
  return (
    <parts.BaseMenu.Item
      disabled={disabled}
      onClick={onClick}
      className={look}
      {...(checked !== undefined && { role: 'menuitemradio', 'aria-checked': checked })}
    >
      {children}
      {checked !== undefined && <Check className={classNames('ml-auto text-primary', !checked && 'invisible')} />}
    </parts.BaseMenu.Item>
  );
}

/** Stays open, so that several can be set in one go. */
export function MenuCheckbox({
  checked,
  onChange,
  disabled = false,
  children,
}: {
  checked: boolean;
  /**
   * Gets the new state, not an event; the caller must pass it back as `checked` for the mark to
   * change.
   */
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  children: ReactNode;
}) {
  const parts = useFloatingParts(true);
  if (!parts) return null;
  return (
    <parts.BaseMenu.CheckboxItem
      checked={checked}
      onCheckedChange={onChange}
      disabled={disabled}
      className={classNames(itemLook, 'text-ink', checked && 'font-semibold')}
    >
      <span className="flex-1">{children}</span>
      <Check className={classNames('text-primary', !checked && 'invisible')} />
    </parts.BaseMenu.CheckboxItem>
  );
}

export function MenuLine() {
  return <hr className="mx-0 my-1 border-line" />;
}
