import { useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { getAndroidSharePlugin } from './android-share.ts';
import { uploadPendingShares } from './upload-shares.ts';

const COURSEWARE_PAGE = '/tools/courseware';

/**
 * Uploads files that were shared into the Android app: at start, after signing in, when one arrives, and again on each
 * new page. Only the first three lead to the courseware page: a file that keeps failing must not drag its user back.
 */
export function AndroidShareUploader() {
  const { session } = useSession();
  const userId = session && sessionOwnerId(session);
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const ledUser = useRef<string>(undefined);

  useEffect(() => {
    const plugin = getAndroidSharePlugin();
    if (!plugin || !userId) return;
    let isOver = false;
    const upload = (leadThere: boolean) =>
      uploadPendingShares(plugin, () => {
        if (leadThere && !pathname.replace(/\/+$/, '').endsWith(COURSEWARE_PAGE)) navigate(COURSEWARE_PAGE);
      });
    void upload(ledUser.current !== userId);
    ledUser.current = userId;
    const subscription = plugin.addListener?.('shareReceived', () => {
      if (!isOver) void upload(true);
    });
    return () => {
      isOver = true;
      subscription?.then((handle) => handle.remove()).catch(() => {});
    };
  }, [userId, pathname, navigate]);

  return null;
}
