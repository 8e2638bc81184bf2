// A standard OpenID provider on this machine, to try signing in through a school with: `node scripts/sign-on-provider.mjs`.
// It believes whoever types an address. The service has to be started with SSO_HOSTS=127.0.0.1:4190.
import { randomBytes } from 'node:crypto';
import Provider from 'oidc-provider';

const port = Number(process.env.PORT || 4190);
const site = process.env.SITE_URL || 'http://127.0.0.1:4173';
const issuer = `http://127.0.0.1:${port}`;
const secret = randomBytes(24).toString('base64url');

const provider = new Provider(issuer, {
  clients: [{ client_id: 'kelan', client_secret: secret, redirect_uris: [`${site}/api/kelvo/v1/school-sso/callback`] }],
  cookies: { keys: [randomBytes(24).toString('base64url')] },
  claims: { openid: ['sub'], profile: ['name'], email: ['email', 'email_verified'] },
  findAccount: (_context, id) => ({
    accountId: id,
    claims: () => ({ sub: id, name: id.replace(/@.*/, ''), email: id, email_verified: id.includes('@') }),
  }),
});

provider.listen(port, '127.0.0.1', () => {
  console.log(`Issuer URL：${issuer}\nClient ID：kelan\nClient Secret：${secret}`);
});
