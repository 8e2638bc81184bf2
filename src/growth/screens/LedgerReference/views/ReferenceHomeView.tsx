/*
 * Serves as the start screen: a class card, three figures, shortcuts to the tasks and a short list
 * of things to do today. It changes nothing in the teaching data; its buttons send NAVIGATE and
 * leave the work to the view that opens. The figures are derived from the same state the other
 * views edit, so they are up to date when the user returns.
 */
import { Armchair, CalendarCheck, ChartNoAxesColumn, ClipboardList, Sparkles, Timer } from 'lucide-react';
import { buttonLook } from '#core/kit/Button.tsx';
import { countAssignmentStatuses, type ReferenceView, summarizeScores } from '../../../model/ledger-reference.ts';
import {
  ReferenceActionTile,
  ReferenceList,
  ReferenceListRow,
  ReferenceSection,
  ReferenceStatTile,
  type ReferenceTone,
  StatTiles,
  ToneIcon,
} from '../pieces.tsx';
import { CLASS_LABEL, type ReferenceViewProps } from '../reference-page.ts';

/**
 * Fixed tiles, kept outside the component because nothing in them depends on state. The view
 * serves as React key as well as target, so it may occur once only.
 */
const TASKS: { label: string; meta: string; view: ReferenceView; tone: ReferenceTone; Icon: typeof Timer }[] = [
  { label: '快速评价', meta: '成长值与星粒同步', view: 'evaluation', tone: 'green', Icon: Sparkles },
  { label: '课堂考勤', meta: '默认正常，暂存后确认', view: 'attendance', tone: 'blue', Icon: CalendarCheck },
  { label: '作业跟踪', meta: '上交、补交与免交', view: 'assignments', tone: 'amber', Icon: ClipboardList },
  { label: '成绩录入', meta: '补录、更正与发布', view: 'grades', tone: 'violet', Icon: ChartNoAxesColumn },
  { label: '座位微调', meta: '固定保护与版本冲突', view: 'seating', tone: 'blue', Icon: Armchair },
  { label: '课堂工具', meta: '点名、计时与分组', view: 'tools', tone: 'amber', Icon: Timer },
];

export function ReferenceHomeView({ state, send }: ReferenceViewProps) {
  // Takes a view and returns the click handler for it. Calling open(view) while rendering
  // therefore sends nothing; the action goes out on the click.
  const open = (view: ReferenceView) => () => send({ type: 'NAVIGATE', view });
  const assignments = countAssignmentStatuses(state);
  // Late work still needs following up and is counted with the pending; SUBMITTED and EXEMPT are
  // left out. With 3 pending and 2 late, both the tile and the task line show 5.
  const waiting = assignments.PENDING + assignments.LATE;
  // Comes from the same function as the count in the grades view, so the two screens agree.
  const { missing } = summarizeScores(state);
  // Built during render because one line includes the waiting count. "as const" keeps view and
  // tone as literal types; as plain strings they would not be accepted by open and ToneIcon.
  const today = [
    { title: '确认第 4 节考勤', meta: '尚未暂存或提交', view: 'attendance', tone: 'blue', Icon: CalendarCheck },
    {
      title: '跟进未交语文练习',
      meta: `${waiting} 名学生待处理`,
      view: 'assignments',
      tone: 'amber',
      Icon: ClipboardList,
    },
    { title: '完成课堂表现记录', meta: '可批量选择学生', view: 'evaluation', tone: 'green', Icon: Sparkles },
  ] as const;
  // For the shortcuts, view and Icon are taken out first and the rest, label, meta and tone, is
  // spread onto the tile. The rows of the today list do have an onClick, so each is one button:
  // the words at its end are a mere span, and they take the place of the default arrow.
  return (
    <>
      <div className="flex items-end justify-between gap-3 rounded-sheet border border-line bg-sheet p-4">
        <div>
          <p className="text-ink-3 text-note">当前班级</p>
          <p className="font-semibold text-ink text-page">{CLASS_LABEL}</p>
          <p className="text-small">第 4 节 · 班会课 · 10:25</p>
        </div>
        <button type="button" onClick={open('roster')} className={buttonLook('secondary', 'sm')}>
          查看学生
        </button>
      </div>
      <StatTiles>
        <ReferenceStatTile label="班级学生" value={state.students.length} hint="预览名单" />
        <ReferenceStatTile label="作业待跟进" value={waiting} hint="含补交" tone="warning" />
        <ReferenceStatTile label="成绩待补录" value={missing} hint="发布前" tone={missing > 0 ? 'danger' : 'success'} />
      </StatTiles>
      <ReferenceSection title="课堂快捷操作" description="先选任务，再进入完整流程">
        <div className="grid grid-cols-2 gap-2">
          {TASKS.map(({ view, Icon, ...tile }) => (
            <ReferenceActionTile key={view} {...tile} icon={<Icon />} onClick={open(view)} />
          ))}
        </div>
      </ReferenceSection>
      <ReferenceSection title="今天需要处理">
        <ReferenceList>
          {today.map(({ title, meta, view, tone, Icon }) => (
            <ReferenceListRow
              key={view}
              leading={
                <ToneIcon tone={tone}>
                  <Icon />
                </ToneIcon>
              }
              title={title}
              meta={meta}
              trailing={<span className="shrink-0 font-semibold text-primary text-small">去处理</span>}
              onClick={open(view)}
            />
          ))}
        </ReferenceList>
      </ReferenceSection>
    </>
  );
}
