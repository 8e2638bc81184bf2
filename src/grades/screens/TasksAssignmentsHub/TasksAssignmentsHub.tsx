/*
 * Frames the task area and picks the screen for the selected view: homework, chain check-ins, or a
 * preview for the remaining views. The check-in page and the preview are loaded lazily, so their
 * code is fetched when first shown.
 */
import { HubFrame } from '#core/kit/HubFrame.tsx';
import { InfoHint } from '#core/kit/InfoHint.tsx';
import { lazy } from '#core/lazy.tsx';
import { HOMEWORK_BOARD_FRAMING, TASK_RULE_NOTES } from '../Homework/framing.ts';
import { Homework } from '../Homework/Homework.tsx';

const DomainPreview = lazy(async () => (await import('#shell/stand-ins/DomainPreview.tsx')).default);
const ChainCheckinPage = lazy(async () => (await import('./chain/ChainCheckinPage.tsx')).ChainCheckinPage);

const views = [
  { value: 'assignments', label: '作业收集' },
  { value: 'registrations', label: '报名' },
  { value: 'collections', label: '打卡' },
  { value: 'review', label: '批改' },
];

export default function TasksAssignmentsHub() {
  return (
    <HubFrame
      title="作业收集"
      kicker={HOMEWORK_BOARD_FRAMING.eyebrow}
      hint={<InfoHint label="任务规则说明" intro={HOMEWORK_BOARD_FRAMING.description} items={TASK_RULE_NOTES} />}
      description="作业与普通任务统一管理；作业登记学生完成情况，普通任务只跟进安排。"
      views={views}
    >
      {(view) => {
        if (view === 'assignments') return <Homework />;
        if (view === 'collections') return <ChainCheckinPage />;
        // Registrations and review both end here. The key remounts the preview when switching
        // between them, so no state carries over.
        return <DomainPreview key={view} routeId={`tasks.${view}`} />;
      }}
    </HubFrame>
  );
}
