import { createHash } from 'node:crypto';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { contentPolicy } from './content-policy.ts';
import { runTestService } from './testing.ts';

const service = runTestService();

test('a page runs its own scripts alone, and shows faces from where they were configured', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kelan-pages-'));
  await writeFile(
    join(folder, 'a.html'),
    '<button onclick="again()"></button><script type="module">\n  start();\n</script>',
  );
  vi.stubEnv('VITE_AVATAR_BASE', 'https://faces.example/all/');
  const policy = Object.fromEntries(
    (await contentPolicy([folder])).split('; ').map((rule) => [rule.split(' ')[0], rule.split(' ').slice(1)]),
  );
  await rm(folder, { recursive: true });
  const hashOf = (script: string) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`;
  const own = ['again()', '\n  start();\n'].map(hashOf);
  expect(policy['script-src']).toEqual(["'self'", "'unsafe-hashes'", ...own]);
  expect(policy['img-src']).toContain('https://faces.example');

  const { headers } = await fetch(`${service.origin}/join-school`);
  expect(headers.get('content-security-policy')).toContain("object-src 'none'");
  expect(headers.get('referrer-policy')).toBe('same-origin');
});
