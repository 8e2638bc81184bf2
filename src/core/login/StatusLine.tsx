import { TriangleAlert } from 'lucide-react';

export function StatusLine({ text }: { text: string }) {
  if (!text) return null;
  return (
    <p role="alert" className="flex items-baseline gap-1 text-bad text-small">
      <TriangleAlert className="size-3 translate-y-px" />
      {text}
    </p>
  );
}
