/*
 * Talks to two services from the browser, one for sign-on providers and one for directory sync,
 * each through its own client with its own fallback message. Reads hand the abort signal to the
 * request and return the answer under a type assertion, so no shape is checked here at run time.
 * Writes send the headers that writeHeaders builds. Changing a provider or applying a run also
 * takes the version that was read with it, so a list or a preview has to come first. The URL
 * helpers only build text and request nothing.
 */
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type {
  DirectorySyncApplication,
  DirectorySyncConfig,
  DirectorySyncRun,
  DirectorySyncSource,
  OfferedSsoProvider,
  SsoProvider,
  SsoProviderInput,
  SsoProviderPatch,
} from '../contract/sign-on.ts';

const SSO = '/api/kelvo/v1/school-sso';
const SYNC = '/api/kelvo/v1/school-directory-sync';

const signOn = createDataClient('学校 SSO 服务暂时不可用');
const sync = createDataClient('学校通讯录同步服务暂时不可用');

export async function listSsoProviders(signal?: AbortSignal): Promise<SsoProvider[]> {
  return (await signOn(`${SSO}/providers`, { signal })) as SsoProvider[];
}

/** Where one may sign in at a school; for everybody. */
export async function listOrganizationSsoProviders(slug: string, signal?: AbortSignal): Promise<OfferedSsoProvider[]> {
  // Encoding keeps the slug within one path segment: `a/b` goes out as `a%2Fb` and cannot change
  // the route.
  return (await signOn(`${SSO}/organizations/${encodeURIComponent(slug)}/providers`, {
    signal,
  })) as OfferedSsoProvider[];
}

/** The page outside the workbench that leads to the provider. */
export const signOnStart = (slug: string, providerId: string) =>
  `${SSO}/organizations/${encodeURIComponent(slug)}/providers/${encodeURIComponent(providerId)}/start`;

/** Where a school's staff choose among its providers. */
export const schoolSignInUrl = (slug: string) => `${location.origin}/sso/${slug}`;

/** Every provider sends people back to the same address; a platform lets them go nowhere else. */
export const ssoCallbackUrl = () => `${location.origin}${SSO}/callback`;

export async function createSsoProvider(input: SsoProviderInput): Promise<void> {
  await signOn(`${SSO}/providers`, { method: 'POST', headers: writeHeaders(), body: JSON.stringify(input) });
}

export async function updateSsoProvider(
  { id, version }: Pick<SsoProvider, 'id' | 'version'>,
  patch: SsoProviderPatch,
): Promise<void> {
  // The version goes into the headers and not into the body, so the patch holds nothing but the
  // changed fields.
  await signOn(`${SSO}/providers/${encodeURIComponent(id)}`, {
    method: 'PATCH',
    headers: writeHeaders('', version),
    body: JSON.stringify(patch),
  });
}

export async function listDirectorySyncSources(signal?: AbortSignal): Promise<DirectorySyncSource[]> {
  return (await sync(`${SYNC}/sources`, { signal })) as DirectorySyncSource[];
}

/** Of a provider: it need not have been configured before. */
export async function saveDirectorySyncSource(providerId: string, config: DirectorySyncConfig): Promise<void> {
  await sync(`${SYNC}/sources/${encodeURIComponent(providerId)}`, {
    method: 'PUT',
    headers: writeHeaders(),
    body: JSON.stringify(config),
  });
}

/**
 * A POST that answers with a run. The run's id and version are what applyDirectorySyncRun needs
 * afterwards.
 */
export async function previewDirectorySync(sourceId: string): Promise<DirectorySyncRun> {
  const path = `${SYNC}/sources/${encodeURIComponent(sourceId)}/preview`;
  return (await sync(path, { method: 'POST', headers: writeHeaders() })) as DirectorySyncRun;
}

/**
 * Makes one request and follows no further pages, so `limit` bounds what a caller sees. To change
 * it without a signal, pass undefined first.
 */
export async function listDirectorySyncRuns(signal?: AbortSignal, limit = 50): Promise<DirectorySyncRun[]> {
  return (await sync(`${SYNC}/runs?limit=${limit}`, { signal })) as DirectorySyncRun[];
}

export async function applyDirectorySyncRun(
  { id, version }: Pick<DirectorySyncRun, 'id' | 'version'>,
  application: DirectorySyncApplication,
): Promise<void> {
  await sync(`${SYNC}/runs/${encodeURIComponent(id)}/apply`, {
    method: 'POST',
    headers: writeHeaders('', version),
    body: JSON.stringify(application),
  });
}
