// Loaded on demand by floating.ts; nothing else imports these in the browser's first step.
export { Dialog as BaseDialog } from '@base-ui/react/dialog';
export { Drawer as BaseDrawer } from '@base-ui/react/drawer';
export { Menu as BaseMenu } from '@base-ui/react/menu';
export { Popover as BasePopover } from '@base-ui/react/popover';
