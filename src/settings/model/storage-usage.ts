import type { CoursewareFile, CoursewareSpace } from '#shell/personal/courseware/courseware.ts';

const MIB = 1024 ** 2;
const GIB = 1024 ** 3;

/** As 500 MB or 1.5 GB. */
export function formatStorageSize(bytes: unknown): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes <= 0) return '0 MB';
  if (bytes < GIB) return `${Math.round(bytes / MIB)} MB`;
  const size = bytes / GIB;
  return `${Number.isInteger(size) ? size : size.toFixed(1)} GB`;
}

const usageCategories = ['图片', '文档', '其他附件'] as const;
export type UsageCategory = (typeof usageCategories)[number];

const PICTURE = /^image\/|\.(png|jpe?g|gif|webp|svg|heic|bmp)$/;
const DOCUMENT = /pdf|word|excel|spreadsheet|presentation|\.(docx?|xlsx?|pptx?|txt|csv)$/;

function categoryOf({ mimeType, name }: CoursewareFile): UsageCategory {
  const key = `${mimeType} ${name}`.toLowerCase();
  if (PICTURE.test(key)) return '图片';
  return DOCUMENT.test(key) ? '文档' : '其他附件';
}

/** What takes how much of the space. What is used beyond the listed files counts among the others. */
export function usageByCategory({ files = [], quota }: Partial<Pick<CoursewareSpace, 'files' | 'quota'>>) {
  const bytes = { 图片: 0, 文档: 0, 其他附件: 0 };
  for (const file of files) bytes[categoryOf(file)] += file.size;
  const listed = bytes.图片 + bytes.文档 + bytes.其他附件;
  bytes.其他附件 += Math.max(0, (quota?.usedBytes ?? 0) - listed);
  return usageCategories.map((category) => ({ category, bytes: bytes[category] })).filter((part) => part.bytes > 0);
}
