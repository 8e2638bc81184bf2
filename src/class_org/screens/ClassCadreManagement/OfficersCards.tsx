/*
 * Draws two sheets from the shared workspace: links that take the current class along to other
 * pages, and the latest appointments next to the saved snapshots. Neither changes the store; a
 * click on a snapshot only hands it to the workspace's open. Both lists are cut from the front, so
 * which entries show depends on the order the store keeps them in.
 */
import { ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { MOST_SNAPSHOTS } from '../../model/cadre/cadre-store.ts';
import { useCadreWorkspace } from './workspace.ts';

/**
 * Label and path. The path is also the React key, so two entries can't share one, and it must have
 * no query of its own, since CadreLinks appends one with '?'.
 */
const LINKS = [
  ['进入“我为人人”', '/class/everyone'],
  ['给班干部布置待办', '/affairs/todo-calendar'],
  ['查看考勤协作', '/class/attendance'],
  ['查看行为统计', '/growth/behavior-stats'],
  ['进入宿舍管理', '/class/dormitory'],
] as const;

/**
 * One look for links, history lines and snapshot buttons, so that the two columns of the history
 * keep the same row height.
 */
const row = 'flex min-h-11 items-center justify-between gap-3 border-line border-t px-5 py-2 max-md:px-4';

export function CadreLinks() {
  // The class id is encoded as it goes into a query, and the demo suffix is asked for with '&'
  // because classId has already opened that query.
  const { currentClass } = useCadreWorkspace();
  return (
    <Sheet>
      <SheetHead kicker="班务联动" title="把干部任命变成可执行任务" />
      {LINKS.map(([label, path]) => (
        <Link
          key={path}
          to={`${path}?classId=${encodeURIComponent(currentClass.id)}${demoQuerySuffix('&')}`}
          className={`${row} text-ink transition-colors hover:bg-sunken focus-visible:-outline-offset-2`}
        >
          {label}
          <ArrowRight className="text-ink-3" />
        </Link>
      ))}
    </Sheet>
  );
}

/**
 * A time that Date can't parse is shown as it stands instead of as 'Invalid Date'. The day is that
 * of the browser's time zone, so one moment can read as different days in two places.
 */
const dayOf = (time: string) => {
  const moment = new Date(time);
  return Number.isNaN(moment.getTime()) ? time : moment.toLocaleDateString('zh-CN');
};

export function CadreHistory() {
  // The name in studentNames wins; the one stored with a history entry serves for a student the
  // map lacks.
  const { chart, studentNames, open } = useCadreWorkspace();
  const { history, snapshots } = chart.store;
  // The hint needs both lists to be empty: with only one filled, the grid shows and the other
  // column stays blank.
  const isEmpty = history.length === 0 && snapshots.length === 0;
  return (
    <Sheet className="flex flex-col">
      <SheetHead kicker="任命历史与届次" title="可追溯">
        <StatusBadge>
          快照 {snapshots.length}/{MOST_SNAPSHOTS}
        </StatusBadge>
      </SheetHead>
      {isEmpty ? (
        <p className="border-line border-t px-5 py-6 text-center text-ink-3 text-small">
          还没有任命记录，完成第一次任命后会自动留下记录。
        </p>
      ) : (
        <div className="grid flex-1 md:grid-cols-2">
          <ul>
            {history.slice(0, 5).map(({ id, action, studentId, studentName, role, at }) => (
              <li key={id} className={row}>
                <span className="min-w-0 truncate text-ink">
                  <span className={action === 'appointed' ? 'text-good' : 'text-ink-3'}>
                    {action === 'appointed' ? '任命' : '解除'}
                  </span>{' '}
                  {studentNames.get(studentId) ?? studentName}
                  {role ? ` · ${role}` : ''}
                </span>
                <time className="text-ink-3 text-note">{dayOf(at)}</time>
              </li>
            ))}
          </ul>
          <ul className="border-line-strong border-dashed md:border-l">
            {snapshots.slice(0, 3).map((snapshot) => (
              <li key={snapshot.id}>
                <button
                  type="button"
                  className={`${row} w-full text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2`}
                  onClick={() => open('snapshot', snapshot)}
                >
                  <span className="min-w-0 truncate text-ink">{snapshot.name}</span>
                  <time className="text-ink-3 text-note">{dayOf(snapshot.createdAt)}</time>
                </button>
              </li>
            ))}
          </ul>
        </div>
      )}
    </Sheet>
  );
}
