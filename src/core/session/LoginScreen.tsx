import { lazy } from '#core/lazy.tsx';
import { GateSheet } from './GateSheet.tsx';

const LoginDialog = lazy(async () => (await import('#core/login/LoginDialog.tsx')).LoginDialog);

const texts = {
  invitation: {
    title: '你收到一个班级协作邀请',
    text: '使用手机号或微信登录/注册后，即可回到邀请页面确认加入。',
  },
  displayAuthorizationLogin: {
    title: '授权班级大屏',
    text: '请先使用微信或手机号登录。登录后会由服务端检查你是否有可授权的班级，登录本身不会自动授权设备。',
  },
};

/** For links that mean nothing to a guest. Whoever closes the dialog goes to the start page. */
export default function LoginScreen({ reason }: { reason: keyof typeof texts }) {
  const { title, text } = texts[reason];
  return (
    <GateSheet title={title}>
      <p className="mt-2 text-pretty text-body">{text}</p>
      <LoginDialog open reason={`${title}：${text}`} onOpenChange={(open) => open || location.replace('/workbench/')} />
    </GateSheet>
  );
}
