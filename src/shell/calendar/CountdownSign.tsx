import { ClipboardList, GraduationCap, Hourglass, type LucideIcon, NotebookPen } from 'lucide-react';

const signs: Record<string, LucideIcon> = {
  '🎓': GraduationCap,
  '📝': NotebookPen,
  '📋': ClipboardList,
};

/** A countdown's emoji, drawn: many a classroom computer has no font for them. */
export function CountdownSign({ emoji, color, className }: { emoji: string; color: string; className?: string }) {
  const Sign = signs[emoji] ?? Hourglass;
  return <Sign aria-hidden="true" className={className} color={color} />;
}
