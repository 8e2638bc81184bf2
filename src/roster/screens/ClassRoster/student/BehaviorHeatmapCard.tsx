/*
 * Draws the days of one student as squares whose opacity follows the count of the chosen behavior.
 * The counts and the choice live in the heatmap that is passed in; a press on a chip only tells it
 * which behavior to choose. Without records a single line takes the place of chips and squares.
 */
import { Chip } from '#core/kit/Chip.tsx';
import { SidePanelPart } from '#core/kit/SidePanel.tsx';
import type { BehaviorHeatmap } from './use-behavior-heatmap.ts';

const TITLE = '行为统计热力图';

/** Eight weeks of one student, two a line. The busiest day is the darkest. */
export function BehaviorHeatmapCard({ heatmap, studentId }: { heatmap: BehaviorHeatmap; studentId: string }) {
  const { behaviors, chosen, choose } = heatmap;
  // Leaves before `chosen` is used, as its name is needed for the labels below.
  if (!heatmap.hasRecords) {
    return (
      <SidePanelPart title={TITLE}>
        <p className="text-ink-3">暂无班级行为记录</p>
      </SidePanelPart>
    );
  }
  const days = heatmap.daysOf(studentId);
  // The scale is the student's own, so the same shade can mean different counts for two students.
  // With a most of 4, a count of 1 gets 0.22 + 0.175 = 0.395 and 4 gets 0.92, while 0 has a fixed
  // 0.12. The 1 keeps the result finite when there are no days.
  const most = Math.max(1, ...days.map(({ count }) => count));
  return (
    <SidePanelPart title={TITLE} note="切换行为查看最近 8 周记录">
      <div role="tablist" aria-label="行为种类" className="mt-2 flex flex-wrap gap-1.5">
        {behaviors.map((behavior) => (
          <Chip key={behavior.id} role="tab" pressed={behavior === chosen} onClick={() => choose(behavior.id)}>
            {behavior.name}
          </Chip>
        ))}
      </div>
      <div role="tabpanel" aria-label={`${chosen.name}最近 8 周热力图`} className="mt-2.5 grid grid-cols-14 gap-1">
        {days.map(({ day, count }) => (
          <span
            key={day}
            role="img"
            aria-label={`${day} ${count} 次`}
            data-tooltip={`${day} · ${chosen.name} ${count} 次`}
            style={{ opacity: count === 0 ? 0.12 : 0.22 + (0.7 * count) / most }}
            className="aspect-square rounded-stamp bg-primary"
          />
        ))}
      </div>
      {heatmap.isIncomplete && (
        <p role="status" className="mt-2 text-ink-3 text-note">
          考勤迟到记录暂时无法读取。
        </p>
      )}
    </SidePanelPart>
  );
}
