import { randomBytes } from 'node:crypto';
import * as oidc from 'openid-client';
import { fail } from '#service/fail.ts';
import { logError } from '#service/log.ts';
import { fetchOutside } from '#service/outside-request.ts';
import { readSettings } from '#service/settings.ts';
import type { Person } from './admit.ts';
import { callbackUrl, clientSecretOf, type OpenProvider } from './providers.ts';

/** What the browser keeps, sealed, between start and answer. */
export interface Begun {
  state: string;
  nonce: string;
  verifier: string;
}

export const beginSignOn = (): Begun => ({
  state: randomBytes(32).toString('hex'), // 企业微信 takes letters and figures alone
  nonce: oidc.randomNonce(),
  verifier: oidc.randomPKCECodeVerifier(),
});

/** Servers differ in where they want the secret, and many refuse the other place. */
const authentication =
  (secret: string): oidc.ClientAuth =>
  (server, client, body, headers) => {
    const methods = server.token_endpoint_auth_methods_supported ?? ['client_secret_basic'];
    const way = methods.includes('client_secret_basic') ? oidc.ClientSecretBasic : oidc.ClientSecretPost;
    return way(secret)(server, client, body, headers);
  };

function discover(issuer: string, clientId: string, secret: string): Promise<oidc.Configuration> {
  const { host, protocol } = new URL(issuer);
  const { ssoHosts } = readSettings();
  // A server outside must not send us to one in the school's network.
  const trusted = ssoHosts.includes(host) ? ssoHosts : [];
  const isPlain = protocol === 'http:'; // saved for trusted hosts alone
  return oidc.discovery(new URL(issuer), clientId, {}, authentication(secret), {
    [oidc.customFetch]: (address, { method, headers, body }) =>
      fetchOutside(address, { method, headers, ...(body != null && { body: String(body) }) }, trusted),
    // Without these checks the signature of a token would go unread.
    execute: [oidc.enableNonRepudiationChecks, ...(isPlain ? [oidc.allowInsecureRequests] : [])],
  });
}

/** The server answered, but not as the one that was asked for. */
const isAnswered = (error: unknown) =>
  error instanceof oidc.ClientError && error.code !== undefined && error.code !== 'OAUTH_TIMEOUT';

/** One slash too many or too few makes another issuer, and a saved one can't be corrected: both are tried. */
async function discoverEither({ issuerUrl, clientId, ...sealed }: OpenProvider): Promise<oidc.Configuration> {
  const secret = await clientSecretOf(sealed);
  const other = issuerUrl.endsWith('/') ? issuerUrl.slice(0, -1) : `${issuerUrl}/`;
  try {
    return await discover(issuerUrl, clientId, secret).catch((error) => {
      if (isAnswered(error)) return discover(other, clientId, secret);
      throw error;
    });
  } catch (error) {
    if (isAnswered(error))
      return fail(409, 'ISSUER_WRONG', '认证源的 Issuer 不正确，请联系学校管理员按认证平台给出的地址重新添加认证源');
    logError(error);
    return fail(502, 'PROVIDER_UNREACHABLE', '暂时无法连接学校的认证平台，请稍后重试');
  }
}

const KEPT_MS = 10 * 60_000;
const discovered = new Map<string, { configuration: Promise<oidc.Configuration>; until: number }>();

/** Asked anew every ten minutes, and not for each of the staff on a Monday morning. */
function configurationOf(provider: OpenProvider): Promise<oidc.Configuration> {
  const key = `${provider.id} ${provider.version}`;
  const known = discovered.get(key);
  if (known && known.until > Date.now()) return known.configuration;
  const configuration = discoverEither(provider);
  discovered.set(key, { configuration, until: Date.now() + KEPT_MS });
  configuration.catch(() => discovered.delete(key));
  return configuration;
}

export async function authorizeUrl(provider: OpenProvider, { state, nonce, verifier }: Begun): Promise<string> {
  const parameters = {
    redirect_uri: callbackUrl(),
    scope: [...new Set(['openid', ...provider.scopes])].join(' '),
    state,
    nonce,
    code_challenge: await oidc.calculatePKCECodeChallenge(verifier),
    code_challenge_method: 'S256',
  };
  return oidc.buildAuthorizationUrl(await configurationOf(provider), parameters).href;
}

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() ? value.trim() : null);

/** Who signed in, by the provider's answer; throws for any answer that isn't its own, for this school and this start. */
export async function personOfAnswer(provider: OpenProvider, query: string, begun: Begun): Promise<Person> {
  const configuration = await configurationOf(provider);
  const tokens = await oidc.authorizationCodeGrant(configuration, new URL(callbackUrl() + query), {
    expectedState: begun.state,
    expectedNonce: begun.nonce,
    pkceCodeVerifier: begun.verifier,
    idTokenExpected: true,
  });
  const claims = tokens.claims() as oidc.IDToken;
  const told = configuration.serverMetadata().userinfo_endpoint
    ? await oidc.fetchUserInfo(configuration, tokens.access_token, claims.sub)
    : claims;
  const { email, email_verified } = told.email === undefined ? claims : told;
  return {
    issuer: claims.iss,
    subject: claims.sub,
    name: textOf(told.name) ?? textOf(claims.name),
    provedEmail: email_verified === true ? textOf(email) : null,
  };
}

/** Says what was wrong: whoever set the source up could not try it. null: it was no answer of the provider's. */
export function reasonOf(error: unknown): string | null {
  if (error instanceof oidc.AuthorizationResponseError) {
    return error.error === 'access_denied'
      ? '登录已在认证平台取消'
      : '认证平台拒绝了这次登录，请联系学校管理员检查认证源的设置';
  }
  if (error instanceof oidc.ResponseBodyError) {
    return /client/.test(error.error)
      ? '认证平台不认可 Client ID 或 Client Secret，请联系学校管理员重新添加认证源'
      : '这次登录已失效或已使用过，请重新登录';
  }
  return error instanceof oidc.ClientError ? '认证平台的回应无法核实，没有登录。请重新登录，或联系学校管理员。' : null;
}
