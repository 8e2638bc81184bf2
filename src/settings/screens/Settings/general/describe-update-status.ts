/*
 * Words the update status for the settings row; the early returns deal with no status,
 * 'unavailable' and 'up-to-date', so that the rest can rely on `status.update`.
 */
import type { DesktopUpdateStatus } from '#core/desktop/bridge.ts';

export function describeUpdateStatus(status: DesktopUpdateStatus | undefined): string {
  if (!status) return '启动后会自动检查更新，也可以在这里手动检查。';
  if (status.status === 'unavailable') return status.message;
  if (status.status === 'up-to-date') return `当前已是最新版本（${status.currentVersion}）。`;
  const { version, signatureStatus } = status.update;
  // Any value other than 'signed' gets the warning about an unsigned package.
  const isSigned = signatureStatus === 'signed';
  return `Kelvo ${version} 可用（当前 ${status.currentVersion}）。${
    isSigned ? '安装包已标记签名，仍由 Windows 校验。' : '这是未签名测试包，Windows 可能显示安全提示。'
  }`;
}
