/*
 * Shows one settings row where the user can look for a newer desktop app and open its download
 * page. Two sources feed the same status: the bridge's onAvailable event and the answer to a
 * manual check. That status picks the wording of the row and, once it is 'available', adds the
 * release notes link, the download button and a notice. Failures sit in a string of their own, so
 * a failed check leaves the last known status on screen.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { DesktopBridge, DesktopUpdateStatus } from '#core/desktop/bridge.ts';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { SettingsRegistry } from '#core/registries/settings-items.ts';
import { SettingRow } from '../SettingRow.tsx';
import { describeUpdateStatus } from './describe-update-status.ts';

const item = SettingsRegistry.get('general.desktop-updates');

/** Newer versions of the desktop app: it finds them by itself, and installs none unasked. */
export function DesktopUpdates({ updates }: { updates: NonNullable<DesktopBridge['updates']> }) {
  const [status, setStatus] = useState<DesktopUpdateStatus>();
  const [isChecking, setChecking] = useState(false);
  const [failure, setFailure] = useState('');

  // What onAvailable returns becomes the effect's cleanup, so a new `updates` object ends the old
  // subscription before the next one begins.
  useEffect(
    () =>
      updates.onAvailable((found) => {
        setStatus(found);
        // A found update makes the message of an earlier failed check obsolete.
        setFailure('');
      }),
    [updates],
  );

  async function check() {
    setChecking(true);
    setFailure('');
    try {
      const answer = await updates.check();
      // A refusal arrives as an answer with its own message; a call that throws has none fit to
      // show and gets the fixed sentence below.
      if (answer.ok) setStatus(answer.value);
      else setFailure(answer.error.message);
    } catch {
      setFailure('暂时无法检查更新，稍后请重试。');
    } finally {
      setChecking(false);
    }
  }

  async function download() {
    setFailure('');
    try {
      const answer = await updates.openDownload();
      // 'CANCELLED' passes in silence, because backing out is the user's own choice and not a
      // failure.
      if (!answer.ok && answer.error.code !== 'CANCELLED') setFailure(answer.error.message);
    } catch {
      setFailure('暂时无法打开官网下载页面。');
    }
  }

  return (
    <div>
      <SettingRow label={item?.label} description={`${item?.note} ${describeUpdateStatus(status)}`}>
        {status?.status === 'available' ? (
          <>
            <a
              href={status.update.releaseNotesUrl}
              target="_blank"
              rel="noreferrer"
              className={buttonLook('ghost', 'sm')}
            >
              版本说明
            </a>
            <Button variant="secondary" size="sm" onClick={download}>
              打开官网下载
            </Button>
          </>
        ) : null}
        <Button variant="secondary" size="sm" loading={isChecking} loadingText="检查中…" onClick={check}>
          <RefreshCw />
          检查更新
        </Button>
      </SettingRow>
      {status?.status === 'available' ? (
        <p role="status" className="mb-3 rounded-control bg-info-soft px-3 py-2 text-small">
          下载前请查看版本说明。点击“打开官网下载”后下载并运行安装包，按向导完成更新；应用不会自动退出或静默安装。
        </p>
      ) : null}
      {failure ? (
        <p role="alert" className="pb-3 text-bad text-small">
          {failure}
        </p>
      ) : null}
    </div>
  );
}
