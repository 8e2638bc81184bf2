/*
 * Puts together the teaching settings: the default class stands on top at all times, and below it
 * a segmented control shows one topic at a time. Only the chosen topic's settings are mounted. The
 * topic comes from useTopic, which weighs the user's own choice against what the link to this page
 * asked for. Evaluation has no settings here, only a link to the lists where they are kept.
 */
import { useState } from 'react';
import { Link, useLocation } from 'react-router';
import { buttonLook } from '#core/kit/Button.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { useSettingsLink, useSettingsState } from '#shell/navigation/use-settings-link.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import type { SettingsPanelProps } from '../settings-panels.tsx';
import { AssignmentDefaultsSetting } from './AssignmentDefaultsSetting.tsx';
import { AttendanceDefaultsSetting } from './AttendanceDefaultsSetting.tsx';
import { DefaultClassSetting } from './DefaultClassSetting.tsx';
import { StudentNumberLengthSetting } from './StudentNumberLengthSetting.tsx';

const topics = [
  { value: 'assignments', label: '作业' },
  { value: 'attendance', label: '考勤' },
  { value: 'evaluation', label: '评价' },
] as const;
/**
 * The union follows from topics, so a new entry there widens Topic too, but its settings still
 * need a branch in TeachingSettingsPanel.
 */
type Topic = (typeof topics)[number]['value'];

/** What a teacher's daily work begins with. Each change holds at once. */
export function TeachingSettingsPanel({ ownerId }: SettingsPanelProps) {
  const [topic, setTopic] = useTopic();
  return (
    <>
      <DefaultClassSetting ownerId={ownerId} />
      <SettingsSection title="教学设置" description="选择下方胶囊切换作业、考勤和评价设置。">
        <Segmented ariaLabel="教学设置分类" options={topics} value={topic} onChange={setTopic} className="mt-1" />
      </SettingsSection>
      {topic === 'assignments' ? (
        <>
          <AssignmentDefaultsSetting ownerId={ownerId} />
          <StudentNumberLengthSetting ownerId={ownerId} />
        </>
      ) : null}
      {topic === 'attendance' ? <AttendanceDefaultsSetting ownerId={ownerId} /> : null}
      {topic === 'evaluation' ? <EvaluationSetting /> : null}
    </>
  );
}

/** The one chosen last; a link that names one leads there. */
function useTopic() {
  const { key } = useLocation();
  const { teachingPanel } = useSettingsState();
  const [chosen, setChosen] = useState<{ topic: Topic; key: string }>();
  // Only 'attendance' is told apart; any other value, or none, opens the assignments.
  const asked = teachingPanel === 'attendance' ? 'attendance' : 'assignments';
  // A choice counts only for the location key it was made under. If she picks evaluation under key
  // k1 and a link for attendance then brings key k2, the keys differ and attendance shows, with no
  // effect needed to reset the state.
  const topic: Topic = chosen?.key === key ? chosen.topic : asked;
  return [topic, (next: Topic) => setChosen({ topic: next, key })] as const;
}

function EvaluationSetting() {
  const lists = useSettingsLink({ activeGroupId: 'lists' });
  return (
    <SettingsSection
      title="评价设置"
      description="评价规则的新增、编辑和删除已集中到“数据与列表管理”，便于统一维护。"
      actions={
        <Link {...lists} className={buttonLook('secondary', 'sm')}>
          前往数据与列表管理
        </Link>
      }
    />
  );
}
