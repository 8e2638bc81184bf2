import { randomBytes } from 'node:crypto';

/** Codes that work once, or tokens that work until they end. */
export function handOut<Value>(lifeSeconds: number) {
  const out = new Map<string, { value: Value; until: number }>();
  const read = (key: string) => {
    const found = out.get(key);
    return found && found.until > Date.now() ? found.value : undefined;
  };
  return {
    give(value: Value): string {
      const key = randomBytes(12).toString('hex');
      out.set(key, { value, until: Date.now() + lifeSeconds * 1000 });
      return key;
    },
    read,
    take(key: string) {
      const value = read(key);
      out.delete(key);
      return value;
    },
    /** Platforms end tokens early, now and then. */
    endAll: () => out.clear(),
  };
}
