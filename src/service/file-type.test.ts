import { expect, test } from 'vitest';
import { typeOf } from './file-type.ts';

test.each([
  ['OggS', 'audio/mp4', 'audio/ogg'],
  ['\0\0\0\x20ftypM4A ', 'application/octet-stream', 'audio/mp4'],
  ['\0\0\0\x20ftypiso5', 'audio/mp4', 'audio/mp4'],
  ['\0\0\0\x20ftypiso5', 'video/mp4', 'application/octet-stream'],
  ['<script>', 'audio/mp4', 'application/octet-stream'],
])('a file that begins with %j and is sent as %s counts as %s', (beginning, sentType, type) => {
  expect(typeOf(Buffer.from(beginning, 'latin1'), sentType)).toBe(type);
});
