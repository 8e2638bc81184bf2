import * as z from 'zod/mini';

/** How long a sign-in lasts in this user's browsers. */
export const loginSecurity = z.object({
  /** false: the cookie goes with the browser. */
  rememberSession: z.boolean(),
  autoLogoutMinutes: z.nullable(z.pipe(z.transform(Number), z.literal([30, 40, 50, 60]))),
});
export type LoginSecurity = z.output<typeof loginSecurity>;

export const defaultLoginSecurity: LoginSecurity = { rememberSession: true, autoLogoutMinutes: null };
