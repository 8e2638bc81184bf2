export interface LoginDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function LoginDialog({ open }: LoginDialogProps) {
  return open ? <p>登录</p> : null;
}
