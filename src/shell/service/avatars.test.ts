/*
 * Asks the running service for avatars and checks that the picture depends on nothing but the
 * query.
 */
import { expect, test } from 'vitest';
import { runTestService } from '#service/testing.ts';

const service = runTestService();

test('anybody gets the face of a seed, and the same one each time', async () => {
  const faceOf = async (query: string) => {
    const answer = await fetch(`${service.origin}/avatar/api/doru?collection=mixed-v3&${query}`);
    expect(answer.status).toBe(200);
    expect(answer.headers.get('content-type')).toContain('image/svg+xml');
    expect(answer.headers.get('access-control-allow-origin')).toBe('*');
    return answer.text();
  };
  const face = await faceOf('seed=abc&gender=female');
  expect(face).toMatch(/^<svg/);
  expect(await faceOf('seed=abc&gender=female')).toBe(face);
  expect(await faceOf('seed=abc&gender=male')).not.toBe(face);
  // Decoded, this seed reads like a path to a file; it must still give a face like any other seed.
  expect(await faceOf('seed=..%2F..%2Fpackage.json')).toMatch(/^<svg/);
});
