import { fetchOutside } from '../outside-request.ts';
import { readSettings } from '../settings.ts';

/** Where a platform is reached, for calls and for people: at its own address, or in trials at its stand-in's. */
export function platformAddress(address: string): string {
  const { platformsUrl } = readSettings();
  return platformsUrl ? address.replace(/^https?:\//, platformsUrl) : address;
}

interface Asked {
  method?: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: string;
}

interface PlatformAnswer {
  status: number;
  /** Platforms refuse with a status, or with 200 and a code: whoever asks judges by both. */
  content: Record<string, unknown>;
}

/** Asks one of the platforms that the service itself knows. Throws when there is no answer, or none in JSON. */
export async function askPlatform(address: string, asked: Asked = {}): Promise<PlatformAnswer> {
  const reached = platformAddress(address);
  const trusted = reached === address ? [] : [new URL(reached).host];
  const response = await fetchOutside(reached, asked, trusted);
  return { status: response.status, content: (await response.json()) as Record<string, unknown> };
}
