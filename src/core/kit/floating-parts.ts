// Loaded on demand by floating.ts. Only the parts in use: the whole of each would be 20 kB more.
import { Dialog } from '@base-ui/react/dialog';
import { Drawer } from '@base-ui/react/drawer';
import { Menu } from '@base-ui/react/menu';
import { Popover } from '@base-ui/react/popover';

/**
 * FloatingParts in floating.ts is the type of this whole module, so a key removed here also
 * disappears from what useFloatingParts returns.
 */
export const BaseDialog = {
  Root: Dialog.Root,
  Portal: Dialog.Portal,
  Backdrop: Dialog.Backdrop,
  Viewport: Dialog.Viewport,
  Popup: Dialog.Popup,
  Title: Dialog.Title,
  Description: Dialog.Description,
};

export const BaseDrawer = {
  Root: Drawer.Root,
  Portal: Drawer.Portal,
  Backdrop: Drawer.Backdrop,
  Viewport: Drawer.Viewport,
  Popup: Drawer.Popup,
  Content: Drawer.Content,
};

/**
 * A menu is placed against an anchor, hence a Positioner where the dialog and drawer have a
 * Viewport.
 */
export const BaseMenu = {
  Root: Menu.Root,
  Portal: Menu.Portal,
  Positioner: Menu.Positioner,
  Popup: Menu.Popup,
  Item: Menu.Item,
  LinkItem: Menu.LinkItem,
  CheckboxItem: Menu.CheckboxItem,
};

/**
 * Close lets a button inside the popup shut it without a handler of its own.
 */
export const BasePopover = {
  Root: Popover.Root,
  Portal: Popover.Portal,
  Positioner: Popover.Positioner,
  Popup: Popover.Popup,
  Close: Popover.Close,
};
