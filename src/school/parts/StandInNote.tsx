import type { SsoProvider } from '../contract/sign-on.ts';
import { ssoProviderKindLabels } from '../model/school-admin-model.ts';

/** Says that a platform is only played: nobody should take its people for the school's. */
export function StandInNote({ provider: { hasStandIn, providerKind } }: { provider: SsoProvider }) {
  if (!hasStandIn) return null;
  const name = ssoProviderKindLabels[providerKind];
  return (
    <p className="mt-2 rounded-control bg-warn-soft px-3 py-2 text-note text-warn">
      {`正在用模拟平台试用，登录和通讯录都不是真正的${name}，也只能在服务器本机上登录。要接通${name}，请在服务器上打开 /dev/work-chat，把两栏清空后保存。`}
    </p>
  );
}
