import { CalendarRange, CircleQuestionMark, type LucideIcon, Rocket, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { faqAnswers } from './articles/faq-answers.tsx';
import { quickstart } from './articles/quickstart.tsx';
import { rosterImport } from './articles/roster-import.tsx';
import { timetableSettings } from './articles/timetable-settings.tsx';
import { welcome } from './articles/welcome.tsx';

export interface ManualItem {
  id: string;
  title: string;
  /** One sentence. Together with the title it is what the search reads. */
  summary: string;
  /** The parts of the article; each one's heading is reached by `#<id>`. */
  toc: { id: string; title: string; content: ReactNode }[];
}

export interface ManualSection {
  id: string;
  title: string;
  icon: LucideIcon;
  items: [ManualItem, ...ManualItem[]];
}

export const manual: [ManualSection, ...ManualSection[]] = [
  { id: 'get-started', title: '开始使用', icon: Rocket, items: [welcome, quickstart] },
  { id: 'roster-mgmt', title: '班级与名册', icon: Users, items: [rosterImport] },
  { id: 'timetable-mgmt', title: '课表与作息', icon: CalendarRange, items: [timetableSettings] },
  { id: 'faq-section', title: '常见问题', icon: CircleQuestionMark, items: [faqAnswers] },
];

/** Articles whose title or summary holds the text, each with its section. */
export function searchManual(text: string): { section: ManualSection; item: ManualItem }[] {
  if (!text.trim()) return [];
  const sought = text.toLowerCase();
  return manual.flatMap((section) =>
    section.items
      .filter(({ title, summary }) => title.toLowerCase().includes(sought) || summary.toLowerCase().includes(sought))
      .map((item) => ({ section, item })),
  );
}
