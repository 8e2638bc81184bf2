/*
 * Holds both places where consent to the terms is given: a checkbox that stands in the login
 * dialog, and a dialog that asks for it on submit. Neither keeps state; the caller passes
 * `accepted` or `open` and learns of the answer through callbacks. The three document links are
 * shared, so both texts name the same papers.
 */
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';

/**
 * A new tab leaves the login dialog, and what was typed in it, as it is.
 */
function AgreementLink({ href, title }: { href: string; title: string }) {
  return (
    <a href={href} target="_blank" rel="noreferrer" className="text-primary underline hover:text-primary-strong">
      《{title}》
    </a>
  );
}

const terms = <AgreementLink href="/terms.html" title="用户协议" />;
const privacy = <AgreementLink href="/privacy.html" title="隐私政策" />;
const childrenPrivacy = <AgreementLink href="/children-privacy.html" title="儿童/青少年个人信息保护规则" />;

interface AgreementCheckboxProps {
  accepted: boolean;
  /**
   * Receives the new state, not the change event.
   */
  onChange: (accepted: boolean) => void;
}

export function AgreementCheckbox({ accepted, onChange }: AgreementCheckboxProps) {
  return (
    <Checkbox
      checked={accepted}
      onChange={(event) => onChange(event.target.checked)}
      className="items-start! text-note!"
    >
      <span>
        我已阅读并同意{terms}、{privacy}及{childrenPrivacy}
      </span>
    </Checkbox>
  );
}

interface AgreementDialogProps {
  open: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/** Asks at the moment of signing in whoever has not ticked the box. */
export function AgreementDialog({ open, onCancel, onConfirm }: AgreementDialogProps) {
  return (
    <Dialog
      open={open}
      width="sm"
      title="同意课岚网协议"
      onClose={onCancel}
      onSubmit={onConfirm}
      cancellable
      footer={
        <>
          {/* Otherwise the first link has the focus, and Enter leaves the page. */}
          <Button type="submit" data-initial-focus>
            确认
          </Button>
        </>
      }
    >
      <p className="text-pretty text-body">
        登录即代表你已阅读并同意{terms}和{privacy}及{childrenPrivacy}。
      </p>
    </Dialog>
  );
}
