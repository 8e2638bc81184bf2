export const PDF = 'application/pdf';
const SOUND = 'audio/mp4';
/** How the files begin whose type the service vouches for. */
const KNOWN_TYPES: [type: string, beginning: string, at: number][] = [
  ['image/png', '\x89PNG\r\n\x1a\n', 0],
  ['image/jpeg', '\xff\xd8\xff', 0],
  ['image/gif', 'GIF8', 0],
  ['image/webp', 'WEBP', 8],
  [PDF, '%PDF-', 0],
  ['audio/wav', 'WAVE', 8],
  ['audio/ogg', 'OggS', 0],
  ['audio/webm', '\x1aE\xdf\xa3', 0],
  ['audio/mpeg', 'ID3', 0],
  ['audio/mpeg', '\xff\xfb', 0],
  [SOUND, 'ftypM4A', 4],
];
export const UNKNOWN_TYPE = 'application/octet-stream';
/** SVG has no fixed first bytes, so the type that the sender names counts. It may hold scripts: see `sendFile`. */
export const DRAWING = 'image/svg+xml';

export function typeOf(firstBytes: Buffer, sentType: string) {
  const text = firstBytes.toString('latin1');
  const known = KNOWN_TYPES.find(([, beginning, at]) => text.startsWith(beginning, at));
  if (known) return known[0];
  // Sound and film may begin alike: only the sender knows which of them it is.
  if (text.startsWith('ftyp', 4) && sentType.startsWith('audio/')) return SOUND;
  return sentType === DRAWING ? DRAWING : UNKNOWN_TYPE;
}
