import { TriangleAlert } from 'lucide-react';
import type { DoubtfulTexts } from '../../model/import/doubtful-texts.ts';

const MOST_SHOWN = 3;

/** What of a column a person should look at; nothing when there is nothing. */
export function Doubt({ texts = [], problem }: Partial<DoubtfulTexts>) {
  if (texts.length === 0) return null;
  const shown = texts.slice(0, MOST_SHOWN).map((text) => `“${text}”`);
  return (
    <span className="flex items-start gap-1 text-note text-warn">
      <TriangleAlert className="mt-0.5 size-3.5 shrink-0" />
      {shown.join('、')}
      {texts.length > MOST_SHOWN ? '等' : ''}
      {problem}
    </span>
  );
}
