/*
 * Shows the WeChat scan page in a frame and notices when the login in it is finished.
 * `WechatLogin` chooses between failure, loading, frame and unavailable by the configuration.
 * `ScanFrame` looks at the frame's address after each load and calls `onSignedIn` once that is the
 * workbench of this origin; without a callback from the caller the whole page reloads. Messages
 * from the frame decide only about its border.
 */
import { useEffect, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Spinner } from '#core/kit/Spinner.tsx';
import type { AuthConfig } from './login-requests.ts';
import { WechatMark } from './WechatMark.tsx';
import { scanFrameOrigins, wechatOriginOf } from './wechat-origin.ts';
import { reloadOnceAfterWechatLogin } from './wechat-reload.ts';

interface WechatLoginProps {
  config: AuthConfig | null;
  hasFailed: boolean;
  onRetry: () => void;
  returnPath: string;
  onSignedIn?: () => void;
}

/** The scan page of the service in a frame, or why there is none. */
export function WechatLogin({ config, hasFailed, onRetry, returnPath, onSignedIn }: WechatLoginProps) {
  // Each refresh raises the number, which as `key` replaces the frame and as `refresh` alters its
  // address, so a new start is requested.
  const [refreshCount, setRefreshCount] = useState(0);
  const isConfigured = config?.wechatLoginConfigured === true;
  return (
    <>
      <div className="grid size-50 place-content-center place-items-center gap-2 text-center text-small">
        {hasFailed ? (
          <>
            <p role="alert">加载配置失败</p>
            <Button variant="secondary" size="sm" onClick={onRetry}>
              重新加载
            </Button>
          </>
        ) : !config ? (
          <p role="status" className="text-primary">
            <Spinner className="size-5" />
            <span className="sr-only">正在加载微信二维码</span>
          </p>
        ) : isConfigured ? (
          <ScanFrame
            key={refreshCount}
            refreshCount={refreshCount}
            wechatOrigin={wechatOriginOf(config)}
            returnPath={returnPath}
            onSignedIn={onSignedIn ?? reloadOnceAfterWechatLogin}
          />
        ) : (
          <>
            <WechatMark size={32} />
            <p>微信登录暂不可用</p>
          </>
        )}
      </div>
      <p className="flex items-center gap-1.5 text-small">
        <WechatMark />
        微信扫码登录
      </p>
      {isConfigured && (
        <Button variant="ghost" size="sm" onClick={() => setRefreshCount(refreshCount + 1)}>
          刷新二维码
        </Button>
      )}
    </>
  );
}

const LOCAL_NETWORK_FEATURES = ['local-network-access', 'local-network', 'loopback-network'];
/**
 * With origins A and B the first part is `local-network-access A B`; the parts for the three
 * features are joined by semicolons, as `allow` expects.
 */
const framePermissions = (wechatOrigin: string) =>
  LOCAL_NETWORK_FEATURES.map((feature) => [feature, ...scanFrameOrigins(wechatOrigin)].join(' ')).join('; ');

function ScanFrame({
  refreshCount,
  wechatOrigin,
  returnPath,
  onSignedIn,
}: {
  refreshCount: number;
  wechatOrigin: string;
  returnPath: string;
  onSignedIn: () => void;
}) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [isQuickLogin, setIsQuickLogin] = useState(false);

  useEffect(() => {
    const readMessage = ({ origin, source, data }: MessageEvent) => {
      // Both must fit: the origin, and the very window of this frame, as another window can have
      // the same origin. `!source` rules out null matching the null window of a detached frame.
      if (origin !== wechatOrigin || !source || source !== frame.current?.contentWindow) return;
      const look = scanLookOf(data);
      // A message that fits neither pattern leaves the look as it is.
      if (look) setIsQuickLogin(look === 'quick');
    };
    window.addEventListener('message', readMessage);
    return () => window.removeEventListener('message', readMessage);
  }, [wechatOrigin]);

  return (
    <iframe
      ref={frame}
      title="微信扫码登录"
      width={200}
      height={200}
      scrolling="no"
      allow={framePermissions(wechatOrigin)}
      src={`/api/kelvo/v1/auth/wechat/start?return_to=${encodeURIComponent(returnPath)}&embed=1&refresh=${refreshCount}`}
      onLoad={({ currentTarget }) => isSignedIn(currentTarget) && onSignedIn()}
      className={classNames('size-50 rounded-sheet bg-[#fff]', !isQuickLogin && 'border border-line')}
    />
  );
}

/** WeChat's own program may offer to sign in without a scan; its page then brings a frame of its own. */
function scanLookOf(data: unknown): 'quick' | 'normal' | null {
  // `JSON.stringify` gives undefined for undefined, hence the empty text. `{ type: 'quick_login'
  // }` becomes a text containing `quick_login` and yields 'quick', which is tried first and wins
  // over 'normal'.
  const text = typeof data === 'string' ? data : (JSON.stringify(data) ?? '');
  if (/(quick|fast)[-_ ]?login/i.test(text)) return 'quick';
  return /(qrcode|normal)[-_ ]?(ready|login)/i.test(text) ? 'normal' : null;
}

/** A finished login leads the frame to the workbench, the only page in it whose address can be read. */
function isSignedIn({ contentWindow }: HTMLIFrameElement): boolean {
  try {
    // Reading the location of a page from another origin throws, which the catch takes as not
    // signed in yet. A missing window gives undefined and so false.
    const { origin, pathname } = contentWindow?.location ?? {};
    return origin === location.origin && pathname?.startsWith('/workbench') === true;
  } catch {
    return false; // still the page of the service or of WeChat
  }
}
