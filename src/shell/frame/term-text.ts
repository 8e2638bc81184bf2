import type { SchoolContext } from '#core/session/school-context.ts';

/** "2025–2026学年 · 第二学期", as much of it as the school has named. */
export function termText(school: SchoolContext | undefined): string {
  return [school?.activeAcademicYear?.name, school?.activeTerm?.name]
    .map((name) => (typeof name === 'string' ? name.trim() : ''))
    .filter(Boolean)
    .join(' · ');
}
