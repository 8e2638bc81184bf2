/*
 * Draws two cards beside the roster: what is waiting according to the overview, and below it a
 * fixed set of links into other pages for the same class. It reads nothing and keeps no state; the
 * rows come from the props and from a constant, and share one look. The column is rendered at any
 * width, and CSS alone shows it once its container is 1120px wide.
 */
import { CalendarCheck, ChartColumn, ChevronRight, Grid3x3, NotebookPen, Sprout } from 'lucide-react';
import { Link } from 'react-router';
import type { RosterOverview } from '../../../contract/roster-overview.ts';
import { CockpitCard } from '../../../parts/CockpitCard.tsx';

/**
 * The path is also the React key of its row, so two entries must not share one. It carries no
 * query string, because `?classId=` is appended to it.
 */
const SHORTCUTS = [
  { label: '考勤', path: '/class/attendance', Icon: CalendarCheck },
  { label: '作业', path: '/tasks/assignments', Icon: NotebookPen },
  { label: '成长', path: '/growth/rewards', Icon: Sprout },
  { label: '排座', path: '/tools/seating', Icon: Grid3x3 },
  { label: '成绩', path: '/data/grades', Icon: ChartColumn },
];

const linkLook =
  'flex min-h-11 items-center gap-3 border-line border-t px-5 text-ink transition-colors hover:bg-sunken';

/** What waits today, and where a class leads on. Only where it leaves the table room for all that is needed daily. */
export function SideColumn({ classId, todos }: { classId: string; todos: RosterOverview['todos'] }) {
  return (
    <aside className="hidden w-80 shrink-0 flex-col gap-4 @min-[1120px]:flex">
      <CockpitCard title="最近更新">
        {todos.items.map((todo) => (
          <Link key={todo.id} to={todo.deepLink} className={linkLook}>
            <span className="min-w-0 flex-1 py-2">
              <span className="block">{todo.title}</span>
              <span className="block text-ink-3 text-note">需要处理</span>
            </span>
            <span className="font-semibold">{todo.count}</span>
            <ChevronRight className="text-ink-3" />
          </Link>
        ))}
        {todos.items.length === 0 && (
          <p className="border-line border-t px-5 py-4 text-ink-3 text-small">今天没有待处理事项。</p>
        )}
      </CockpitCard>
      <CockpitCard title="快捷入口">
        {SHORTCUTS.map(({ label, path, Icon }) => (
          <Link key={path} to={`${path}?classId=${encodeURIComponent(classId)}`} className={linkLook}>
            <Icon className="text-ink-2" />
            <span className="flex-1">{label}</span>
            <ChevronRight className="text-ink-3" />
          </Link>
        ))}
      </CockpitCard>
    </aside>
  );
}
