const extensionByType: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/svg+xml': 'svg',
};

/**
 * What a paste brings along, each file once: a clipboard offers the same picture as a file and as an item, and then both
 * differ in their time.
 */
export function pastedFiles(files: File[], items: File[], now = Date.now()): File[] {
  const likeness = ({ name, size, type }: File) => JSON.stringify([name, size, type]);
  const offered = new Set(files.map(likeness));
  const taken = new Set<string>();
  return [...files, ...items].flatMap((file, index) => {
    const whole = `${likeness(file)}-${file.lastModified}`;
    if (taken.has(whole) || (index >= files.length && offered.has(likeness(file)))) return [];
    taken.add(whole);
    return [file.name.trim() ? file : named(file, index + 1, now)];
  });
}

function named(file: File, position: number, now: number): File {
  const isImage = file.type.startsWith('image/');
  const extension = extensionByType[file.type] ?? (isImage ? 'png' : 'bin');
  return new File([file], `粘贴${isImage ? '图片' : '文件'}-${now}-${position}.${extension}`, {
    type: file.type || 'application/octet-stream',
    lastModified: file.lastModified,
  });
}
