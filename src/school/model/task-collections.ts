/*
 * Turns task collections into what the screens show and checks a form before it is sent. The label
 * tables translate kinds, states and phases; transitionsOf combines the actions allowed for a
 * project with its status into buttons, each carrying the request to send. Nothing here sends
 * anything or keeps state.
 */
import type { StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import {
  type CollectionTransition,
  LONGEST_DESCRIPTION,
  type NewTaskCollection,
  SHORTEST_COLLECTION_TITLE,
  type TaskCollection,
  type TaskCollectionDetail,
  type TaskCollectionKind,
  type TaskCollectionStatus,
} from '../contract/task-collections.ts';

export const kindLabels: Record<TaskCollectionKind, string> = {
  PROJECT: '项目',
  COMPETITION: '竞赛',
  ACTIVITY: '活动',
};

/**
 * The Record type demands an entry for each status, so a new one doesn't compile until it has a
 * label and a tone.
 */
export const collectionStates: Record<TaskCollectionStatus, { label: string; tone: StatusBadgeTone }> = {
  DRAFT: { label: '草稿', tone: 'info' },
  PENDING_REVIEW: { label: '待审核', tone: 'warning' },
  ACTIVE: { label: '进行中', tone: 'success' },
  CLOSING: { label: '待结项', tone: 'warning' },
  CLOSED: { label: '已结项', tone: 'info' },
  ARCHIVED: { label: '已归档', tone: 'muted' },
};

const phaseLabels: Partial<Record<string, string>> = {
  NOTICE: '通知',
  REGISTRATION: '报名',
  SUBMISSION: '提交',
  RESULT: '结果',
  CERTIFICATE: '证书',
  SUPPLIES: '物资',
  SUMMARY: '总结',
  ARCHIVE: '归档',
};
/**
 * A phase without a label is shown as it came: 'NOTICE' gives 通知, while 'OTHER' would stay
 * 'OTHER'.
 */
export const phaseLabel = (phase: string) => phaseLabels[phase] ?? phase;

/** Those without a time come last. */
export const newestFirst = (collections: TaskCollection[]): TaskCollection[] =>
  [...collections].sort((a, b) => (a.updatedAt < b.updatedAt ? 1 : a.updatedAt > b.updatedAt ? -1 : 0));

/** Where a project can go from here, as its buttons. */
export function transitionsOf({ status, phase, allowedActions }: TaskCollectionDetail) {
  // The order of the rows is the order of the buttons, whatever order allowedActions has.
  // TRANSITION serves two steps, so the status picks one, and with any status but ACTIVE or
  // CLOSING it offers none. Submitting for review keeps the present phase; the other rows set
  // their own.
  const steps: [isOffered: boolean, label: string, transition: CollectionTransition][] = [
    [
      allowedActions.includes('SUBMIT_REVIEW'),
      '提交审核',
      { targetStatus: 'PENDING_REVIEW', targetPhase: phase, reason: '提交项目审核' },
    ],
    [
      allowedActions.includes('APPROVE'),
      '审核通过',
      { targetStatus: 'ACTIVE', targetPhase: 'REGISTRATION', reason: '审核通过并启动' },
    ],
    [
      allowedActions.includes('TRANSITION') && status === 'ACTIVE',
      '进入结项',
      { targetStatus: 'CLOSING', targetPhase: 'SUMMARY', reason: '进入结项总结' },
    ],
    [
      allowedActions.includes('TRANSITION') && status === 'CLOSING',
      '完成结项',
      { targetStatus: 'CLOSED', targetPhase: 'SUMMARY', reason: '完成结项' },
    ],
    [
      allowedActions.includes('ARCHIVE'),
      '归档',
      { targetStatus: 'ARCHIVED', targetPhase: 'ARCHIVE', reason: '归档项目' },
    ],
    [allowedActions.includes('RESTORE'), '恢复', { targetStatus: 'ACTIVE', targetPhase: 'NOTICE', reason: '恢复项目' }],
  ];
  // CLOSING with TRANSITION and ARCHIVE gives 完成结项 and then 归档.
  return steps.flatMap(([isOffered, label, transition]) => (isOffered ? [{ label, transition }] : []));
}

export interface CollectionDraft {
  kind: TaskCollectionKind;
  title: string;
  category: string;
  description: string;
}

/** Why it can't be sent, or what is sent. */
export function readCollectionDraft(draft: CollectionDraft): { error: string } | { collection: NewTaskCollection } {
  // Trimming comes before measuring, so that spaces can't make up the length: ' 植 ' counts as 1
  // and is refused.
  const [title, category, description] = [draft.title.trim(), draft.category.trim(), draft.description.trim()];
  if (title.length < SHORTEST_COLLECTION_TITLE) return { error: '项目名称至少 2 个字。' };
  if (description.length > LONGEST_DESCRIPTION) return { error: '项目描述超出 2000 字限制。' };
  // An optional field left blank is sent as null, not as an empty string.
  return { collection: { kind: draft.kind, title, category: category || null, description: description || null } };
}
