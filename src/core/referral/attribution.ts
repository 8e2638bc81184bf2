import { rawFetch } from '#core/request/transport.ts';

/** Put into the page by the script at /assets/channel-attribution: remembers how a visitor found the workbench. */
interface ChannelAttribution {
  capture: () => void;
  getPending: () => unknown;
  clear: () => void;
}

function channelAttribution(): ChannelAttribution | undefined {
  return (window as { KelvoChannelAttribution?: ChannelAttribution }).KelvoChannelAttribution;
}

export function captureChannelAttribution(): void {
  channelAttribution()?.capture();
}

/** Hands the waiting record to the service after sign-in; never fails. Only an answer that settles it forgets it. */
export async function sendAcquisitionAttribution(): Promise<void> {
  try {
    const attribution = channelAttribution();
    const pending = attribution?.getPending();
    if (!attribution || !pending) return;
    const response = await rawFetch('/api/kelvo/v1/telemetry/acquisition-attribution', {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(pending),
    });
    if (response.ok || response.status === 400 || response.status === 403) attribution.clear();
  } catch {
    // The record waits for the next sign-in.
  }
}
