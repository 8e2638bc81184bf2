import type { SchoolContext } from '#core/session/school-context.ts';

/** The stage of a teacher who has set none: as her classes are called, or 高中. */
export function usualStage(school: SchoolContext | undefined): string {
  const classNames = school?.roleContexts.map(({ className }) => className ?? '') ?? [];
  return classNames.map((name) => /^\S{1,8}年级/.exec(name)?.[0]).find(Boolean) ?? '高中';
}
