/*
 * Finds the page's class and its roster and hands both to the stage, with one message for what
 * went wrong. A failed class list goes before a failed roster, and the class id as key gives every
 * class a stage with fresh state.
 */
import { PageShell } from '#core/kit/PageShell.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { PickerStage } from './PickerStage.tsx';

export default function ClassroomRandomPicker() {
  const { load, classes, currentClass } = usePageClass();
  const roster = useClassRoster(currentClass?.id);
  const failure = load.error ?? roster.error;
  // Placeholder data may be empty before the real answer is there, so it doesn't count as having
  // no class.
  const hasNoClass = load.isSuccess && !load.isPlaceholderData && classes.length === 0;
  return (
    <PageShell title="随机点名" description="独立运行随机点名，不再和其他课堂工具混在同一页面。">
      <PickerStage
        key={currentClass?.id}
        currentClass={currentClass}
        roster={roster.data}
        failure={failure ? messageOf(failure, '学生名册暂时不可用') : hasNoClass ? '暂无可用班级' : null}
      />
    </PageShell>
  );
}
