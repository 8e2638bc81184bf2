import { Check, ChevronDown } from 'lucide-react';
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Menu, MenuItem, MenuLine } from '#core/kit/Menu.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Loaded } from '#core/request/load.tsx';
import { toastSuccess } from '#core/toasts.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import type { GrowthRule } from '../../contract/growth-rules.ts';
import { type EvaluationRow, summariseStudent } from '../../model/evaluation-rows.ts';
import type { EvaluationTone } from '../../model/evaluation-tags.ts';
import { EvaluationGroups } from './EvaluationGroups.tsx';
import { EvaluationTagEditor } from './EvaluationTagEditor.tsx';
import { type EvaluationCard, type EvaluationStudent, useEvaluationCard } from './use-evaluation-card.ts';
import { useEvaluationTags } from './use-evaluation-tags.ts';
import { WaitingEvaluations } from './WaitingEvaluations.tsx';

export type { EvaluationStudent };

const TONES: { value: EvaluationTone; label: string }[] = [
  { value: 'PRAISE', label: '表扬' },
  { value: 'IMPROVE', label: '待改进' },
];

/** What concerns the child and the teacher alone: gone where the whole class reads along. */
const confidential = '[body:has([data-before-class])_&]:hidden';

/**
 * Praises one student or several, or notes what to improve, at one tap. Let it stand on the page while it is closed: it
 * tells by `onEvaluated` when the service has booked what was tapped.
 */
export function StudentEvaluationDialog({
  open,
  onOpenChange,
  classId,
  students,
  rules,
  onEvaluated,
}: {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  classId: string;
  students: readonly EvaluationStudent[];
  /** Those of the class, deleted ones too, where the page has them: without network the card shows them. */
  rules?: readonly GrowthRule[];
  onEvaluated?: () => void;
}) {
  const card = useEvaluationCard({ classId, students, rules, open, onEvaluated });
  const [lead, ...others] = students;
  const isBatch = others.length > 0;
  const { view, change } = card;
  const { tags, save, isEditing, setEditing } = useEvaluationTags((text) =>
    change({ notice: { text, isRefusal: true } }),
  );

  return (
    <>
      <Dialog
        open={open && lead !== undefined}
        onClose={() => onOpenChange(false)}
        closeLabel="关闭点评卡片"
        title={isBatch ? `点评 ${students.length} 名学生` : `点评${lead && nameBesideNumber(lead)}`}
        description={
          isBatch ? (
            '批量点评'
          ) : (
            <>
              {lead?.studentNo || '暂无学号'}
              <Link
                to={`/class/roster/${encodeURIComponent(lead?.studentId ?? '')}`}
                className={classNames('ml-3.5 text-primary', confidential)}
              >
                学生档案
              </Link>
            </>
          )
        }
        subhead={
          <div className="flex items-center gap-3">
            <Segmented
              ariaLabel="点评筛选"
              options={TONES}
              value={view.tone}
              onChange={(tone) => change({ tone, chosen: view.chosen && new Set() })}
            />
            <Chip pressed={view.isCommon} onClick={() => change({ isCommon: !view.isCommon })} className="ml-auto">
              常用点评
            </Chip>
            <Menu
              trigger={
                <Button variant="ghost" size="sm" className="-mr-2.5">
                  全部点评
                  <ChevronDown />
                </Button>
              }
            >
              <MenuItem checked={!view.isCommon} onClick={() => change({ isCommon: false })}>
                全部点评 <span className="text-ink-3 text-note">{card.counts.all}</span>
              </MenuItem>
              <MenuItem checked={view.isCommon} onClick={() => change({ isCommon: true })}>
                常用点评 <span className="text-ink-3 text-note">{card.counts.common}</span>
              </MenuItem>
              <MenuLine />
              <MenuItem onClick={() => setEditing(true)}>编辑标签</MenuItem>
            </Menu>
          </div>
        }
        footer={<EvaluationFooter card={card} />}
      >
        <div className="min-h-[min(70vh,640px)]">
          <Loaded load={card.load} name="评价" compact skeleton={<LoadingTags />}>
            {() => (
              <>
                <StudentSummary rows={card.rows} />
                {view.chosen && <p className="mb-2 text-small">勾选多项后批量点评（{view.chosen.size} 项已选）</p>}
                <EvaluationGroups tags={tags} rows={card.visible} chosen={view.chosen} onPress={card.press} />
              </>
            )}
          </Loaded>
        </div>
      </Dialog>
      <EvaluationTagEditor open={isEditing} onOpenChange={setEditing} tags={tags} onSave={save} />
    </>
  );
}

const LoadingTags = () => (
  <StatusPanel
    tone="loading"
    title="正在加载评价…"
    compact
    className="animate-[kit-late_1ms_0.3s_backwards]" // mostly it is over before
  />
);

/** What the last ninety days amount to. Its line is kept free, so that a first word moves nothing. */
function StudentSummary({ rows }: { rows: readonly EvaluationRow[] }) {
  const { praised, toImprove } = summariseStudent(rows);
  return (
    <div className={classNames('mb-2.5 flex min-h-5 flex-wrap items-start gap-x-4 gap-y-1', confidential)}>
      {praised.length > 0 && (
        <>
          <Terms title="系统形成" terms={praised} />
          {toImprove.length > 0 && (
            <Terms
              title="待改进"
              terms={toImprove.map(({ name, studentCount }) => `${name} × ${studentCount}`)}
              className="md:ml-auto"
            />
          )}
        </>
      )}
    </div>
  );
}

const Terms = ({ title, terms, className }: { title: string; terms: readonly string[]; className?: string }) => (
  <p className={classNames('flex flex-wrap items-center gap-1 text-ink-3 text-note', className)}>
    <span className="mr-1">{title}</span>
    {terms.map((term) => (
      <Tag key={term}>{term}</Tag>
    ))}
  </p>
);

function EvaluationFooter({ card }: { card: EvaluationCard }) {
  const { view, change, visible } = card;
  const { chosen, notice } = view;
  return (
    <div className="flex w-full flex-col gap-3">
      <WaitingEvaluations waiting={card.waiting} queue={card.queue} />
      <div className="flex flex-wrap items-center justify-end gap-2">
        <p
          role="status"
          className={classNames(
            'mr-auto flex min-w-0 flex-1 basis-30 items-center gap-2 text-small',
            notice?.isRefusal ? 'text-bad' : 'text-good',
          )}
        >
          {notice && !notice.isRefusal && <Check />}
          {notice?.text}
        </p>
        {chosen ? (
          <>
            <Button variant="secondary" onClick={() => change({ chosen: null })}>
              返回
            </Button>
            <Button disabled={chosen.size === 0} onClick={card.confirm}>
              确认点评 {chosen.size} 项
            </Button>
          </>
        ) : (
          <>
            <Button
              variant="secondary"
              onClick={() => {
                change({ notice: null });
                toastSuccess('图文点评即将上线');
              }}
            >
              图文点评
            </Button>
            <Button variant="secondary" disabled={visible.length === 0} onClick={() => change({ chosen: new Set() })}>
              多项点评
            </Button>
          </>
        )}
      </div>
    </div>
  );
}
