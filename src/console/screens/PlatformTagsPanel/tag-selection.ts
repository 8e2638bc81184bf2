/** Whose users are shown: those of one tag, of any, or of none. */
export type TagSelection = { scope: 'tag'; key: string; name: string } | { scope: 'tagged' | 'untagged' };

/** A part of all teachers, as 12.3%; of nobody there is none. */
export const shareText = (count: number, all: number) =>
  all > 0 ? `${((count / all) * 100).toLocaleString('zh-CN', { maximumFractionDigits: 1 })}%` : '—';
