/*
 * Holds the assistant's two ways to the server: reading its configuration, and the fetch handed to
 * the agent for model calls. Both build on the same base path, but only addresses below MODEL_BASE
 * pass the agent's fetch.
 */
import { createDataClient } from '#core/request/data-client.ts';
import { apiFetch } from '#core/request/transport.ts';
import type { AssistantConfig } from './assistant-rules.ts';

const PAGE_AGENT = '/api/kelvo/v1/page-agent';
export const MODEL_BASE = `${PAGE_AGENT}/v1`;

const UNAVAILABLE = '芽宝配置暂时不可用';
const request = createDataClient(UNAVAILABLE, () => {});

export async function loadAssistantConfig(signal?: AbortSignal): Promise<AssistantConfig> {
  const config = await request(`${PAGE_AGENT}/config`, { signal });
  if (!config) throw new Error(UNAVAILABLE);
  return config as AssistantConfig;
}

/** The only fetch that the agent gets: it leads to the model and nowhere else. */
export const guardedModelFetch: typeof fetch = async (request, options) => {
  // Resolving first removes any '..' segments, so the check below sees the path that is really
  // requested.
  const url = new URL(request instanceof Request ? request.url : request, location.origin);
  if (url.origin !== location.origin || !url.pathname.startsWith(`${MODEL_BASE}/`)) {
    throw new Error('芽宝模型请求目标未获授权');
  }
  const headers = new Headers(options?.headers);
  headers.set('Accept', 'application/json');
  headers.set('Content-Type', 'application/json');
  // The fixed fields follow the spread, so the caller's options cannot override them, while its
  // method, body and signal pass through.
  return apiFetch(url.pathname + url.search, { ...options, credentials: 'include', cache: 'no-store', headers });
};
