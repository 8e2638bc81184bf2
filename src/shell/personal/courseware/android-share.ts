import { isRecord } from '#core/is-record.ts';

/** A file that was shared into the Android app and waits on the device. */
export interface PendingShare {
  id: string;
  name: string;
  size: number;
}

export interface PendingShares {
  items: PendingShare[];
  /** Whether the installed app can upload for a chosen account and role; older ones cannot. */
  accountContextSupported: boolean;
}

export interface AndroidSharePlugin {
  getPendingShares(): Promise<PendingShares>;
  /** Removes the share from the device once it is stored. The text of a failure is meant for people. */
  uploadShare(share: { id: string; accountId?: string; roleContextId?: string }): Promise<unknown>;
  addListener?(event: 'shareReceived', listener: () => void): Promise<{ remove: () => unknown }>;
}

/** Raised after each try to upload a share: whoever lists files or shares reads them again. */
export const androidShareUploadEvent = 'kelvo:android-share-upload-updated';

/** The plugin of the Android app around this page; none in a browser. */
export function getAndroidSharePlugin(): AndroidSharePlugin | undefined {
  const bridge: unknown = (globalThis as { Capacitor?: unknown }).Capacitor;
  if (!isRecord(bridge) || typeof bridge.isNativePlatform !== 'function' || !bridge.isNativePlatform())
    return undefined;
  const plugin = isRecord(bridge.Plugins) ? bridge.Plugins.KelvoShare : undefined;
  const isWhole =
    isRecord(plugin) && typeof plugin.getPendingShares === 'function' && typeof plugin.uploadShare === 'function';
  return isWhole ? (plugin as unknown as AndroidSharePlugin) : undefined;
}
