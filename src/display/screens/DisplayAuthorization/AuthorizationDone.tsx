/*
 * Tells the teacher that the display is authorized, in a modal dialog over the whole window. Both
 * buttons and the Escape key end in `leave`, which goes to another page; the dialog is never
 * merely closed.
 */
import { Check, Heart, Moon, Star, X } from 'lucide-react';
import { useNavigate } from 'react-router';
import { Button, IconButton } from '#core/kit/Button.tsx';

/** Covers the whole window: what comes next happens on the display. */
export function AuthorizationDone() {
  const navigate = useNavigate();
  // A history of one entry means the page was the first in its tab, with nothing to go back to, so
  // the display tools are opened instead.
  const leave = () => (window.history.length > 1 ? navigate(-1) : navigate('/tools/display'));
  return (
    <dialog
      ref={(dialog) => {
        // This inline ref runs again with each drawing, hence the check for a dialog already open.
        // `showModal` makes it modal, which the `open` attribute alone would not.
        if (dialog && !dialog.open) dialog.showModal();
      }}
      aria-labelledby="display-authorized"
      onCancel={(event) => {
        // By default Escape would close the dialog and leave an empty page behind it.
        event.preventDefault();
        leave();
      }}
      className="dark m-0 h-dvh max-h-none w-full max-w-none flex-col items-center justify-center gap-2 bg-canvas p-6 text-center text-ink-2 outline-none open:flex"
    >
      <div className="relative mb-6 p-8">
        <Star className="absolute top-2 left-4 size-5 fill-current text-warn" />
        <Star className="absolute right-1 bottom-8 size-3.5 fill-current text-warn" />
        <Moon className="absolute top-4 right-3 size-6 fill-current text-ink-3" />
        <Heart className="absolute bottom-3 left-3 size-4 fill-current text-bad" />
        <div role="img" aria-label="授权成功" className="grid size-28 place-items-center rounded-full bg-primary">
          <Check className="size-14 text-on-primary" />
        </div>
      </div>
      <h1 id="display-authorized" className="font-semibold text-hero text-ink">
        授权成功
      </h1>
      <p className="text-lead">班级大屏已授权，请返回大屏查看</p>
      <Button size="lg" onClick={leave} className="mt-8 w-full max-w-80">
        返回班级大屏
      </Button>
      {/* Last, so that the button above has the focus. */}
      <IconButton label="关闭授权成功页" onClick={leave} className="absolute top-4 left-4">
        <X />
      </IconButton>
    </dialog>
  );
}
