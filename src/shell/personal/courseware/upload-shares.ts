import { getSelectedAccountId, getSelectedRoleContextId } from '#core/request/request-context.ts';
import { toastError, toastInfo } from '#core/toasts.tsx';
import { type AndroidSharePlugin, androidShareUploadEvent, type PendingShare } from './android-share.ts';
import { coursewareErrorMessage } from './courseware-client.ts';

const NOT_SIGNED_IN = /登录|会话|权限|AUTH_REQUIRED/i;

/** Each share is sent once, whoever asks first: the workbench by itself, or the teacher who tries it again. */
const uploads = new Map<string, Promise<void>>();

export function uploadShare(plugin: AndroidSharePlugin, { id, name }: PendingShare): Promise<void> {
  const upload =
    uploads.get(id) ??
    sendShare(plugin, id, name).catch((error) => {
      uploads.delete(id);
      throw error;
    });
  uploads.set(id, upload);
  return upload;
}

async function sendShare(plugin: AndroidSharePlugin, id: string, name: string): Promise<void> {
  const accountId = getSelectedAccountId() ?? undefined;
  const roleContextId = getSelectedRoleContextId() ?? undefined;
  await plugin.uploadShare({ id, ...(accountId && { accountId }), ...(roleContextId && { roleContextId }) });
  toastInfo(`「${name}」已上传到课件传递空间`);
}

let isUploading = false;
let hasAskedForUpdate = false;

/** Uploads what waits on the device, one after the other. `onShares` is called before the first. */
export async function uploadPendingShares(plugin: AndroidSharePlugin, onShares: () => void): Promise<void> {
  if (isUploading) return;
  isUploading = true;
  try {
    const { items, accountContextSupported } = await plugin.getPendingShares();
    if (!Array.isArray(items) || items.length === 0) return;
    if (accountContextSupported !== true) {
      if (!hasAskedForUpdate) toastError('请更新 Android 应用后再上传分享文件，待上传文件会保留在本机。');
      hasAskedForUpdate = true;
      return;
    }
    onShares();
    for (const share of items) {
      toastInfo(`正在上传「${share.name}」…`);
      try {
        await uploadShare(plugin, share);
      } catch (error) {
        const message = coursewareErrorMessage(error);
        toastError(message);
        // The others would be refused in the same way.
        if (NOT_SIGNED_IN.test(message)) return;
      }
      window.dispatchEvent(new Event(androidShareUploadEvent));
    }
  } catch (error) {
    toastError(coursewareErrorMessage(error));
  } finally {
    isUploading = false;
  }
}
