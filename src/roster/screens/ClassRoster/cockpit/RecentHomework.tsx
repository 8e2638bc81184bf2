import { createContext, type ReactNode, use } from 'react';
import { type HomeworkOfClass, useRecentHomework } from './use-recent-homework.ts';

const HomeworkContext = createContext<HomeworkOfClass | null>(null);

/** Told past the table: when the homework arrives, or a dot is pressed, only the dots are drawn again. */
export function RecentHomework({ classId, children }: { classId: string; children: ReactNode }) {
  return <HomeworkContext value={useRecentHomework(classId)}>{children}</HomeworkContext>;
}

export function useHomeworkOfClass(): HomeworkOfClass {
  const homework = use(HomeworkContext);
  if (!homework) throw new Error('No homework around this part');
  return homework;
}
