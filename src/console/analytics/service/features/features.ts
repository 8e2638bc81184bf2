import type { UsageEventName } from '../../model/behavior-presets-model.ts';

export interface Feature {
  key: string;
  label: string;
  /** Whoever sent one of these has reached the feature. */
  events: readonly UsageEventName[];
  /** The one of them that is sent once for each success. */
  success: UsageEventName;
  /** The one that tells of failures; null: its page doesn't. */
  failure: UsageEventName | null;
}

const ofOneEvent = (label: string, event: UsageEventName, sendsFailures = true): Feature => ({
  key: event,
  label,
  events: [event],
  success: event,
  failure: sendsFailures ? event : null,
});

export const FEATURES: readonly Feature[] = [
  ofOneEvent('考勤点名', 'attendance_submitted'),
  ofOneEvent('学生评价', 'behavior_point_recorded'),
  {
    key: 'roster_imported',
    label: '学生导入',
    events: [
      'student_import_opened',
      'student_import_started',
      'student_import_mapping_reached',
      'student_import_succeeded',
      'student_import_failed',
      'roster_imported',
    ],
    // Adding a single student sends "student_import_succeeded", too.
    success: 'roster_imported',
    failure: 'student_import_failed',
  },
  ofOneEvent('新增学生', 'student_added', false),
  ofOneEvent('创建班级', 'class_created'),
  ofOneEvent('座位表', 'seating_saved'),
  ofOneEvent('邀请家长', 'guardian_invited'),
  ofOneEvent('录入成绩', 'grade_entered'),
  ofOneEvent('导入成绩', 'grade_imported'),
  ofOneEvent('发布作业', 'homework_published', false),
  ofOneEvent('期末评语', 'term_comment_published'),
];
