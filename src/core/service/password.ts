import { hash, verify } from '@node-rs/argon2';

export const hashPassword = (password: string) => hash(password);

let hashOfNothing: Promise<string> | undefined;

/** Takes as long for an account without a password, so that the time does not tell which accounts exist. */
export async function passwordMatches(passwordHash: string | null | undefined, password: string) {
  if (passwordHash) return verify(passwordHash, password);
  hashOfNothing ??= hash('');
  await verify(await hashOfNothing, password);
  return false;
}
