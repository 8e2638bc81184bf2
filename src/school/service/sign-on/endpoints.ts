import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { forAdmins, signInRate } from '#service/endpoint-options.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import { ssoProviderInput, ssoProviderPatch } from '../../contract/sign-on.ts';
import { localWorkChatPages } from './local-work-chat.ts';
import { changeProviderStatus, createProvider, listOpenProviders, listProviders } from './providers.ts';
import { finishSignIn, startSignIn } from './sign-in.ts';

const SSO = '/api/kelvo/v1/school-sso';
const ofSchool = z.object({ slug: z.string().max(100) });
const ofProvider = z.object({ providerId: z.uuid() });

export function signOnEndpoints(api: Api) {
  localWorkChatPages(api);

  api.get(`${SSO}/providers`, forAdmins, ({ db, ctx }) => listProviders(db, ctx.account.id));
  api.post(`${SSO}/providers`, { ...forAdmins, body: ssoProviderInput }, ({ db, ctx, body }) =>
    createProvider(db, ctx, body),
  );
  api.patch(
    `${SSO}/providers/:providerId`,
    { ...forAdmins, params: ofProvider, body: ssoProviderPatch },
    ({ db, ctx, params, body, request }) =>
      changeProviderStatus(db, ctx, { ...body, id: params.providerId, version: ifMatchVersion(request) }),
  );

  api.get(`${SSO}/organizations/:slug/providers`, { access: 'public', params: ofSchool }, ({ db, params }) =>
    listOpenProviders(db, params.slug),
  );
  api.get(
    `${SSO}/organizations/:slug/providers/:providerId/start`,
    { access: 'public', raw: true, params: ofSchool.extend(ofProvider.shape), rateLimit: signInRate },
    ({ params, ...visit }) => startSignIn(visit, params.slug, params.providerId),
  );
  api.get(`${SSO}/callback`, { access: 'public', raw: true, rateLimit: signInRate }, finishSignIn);
}
