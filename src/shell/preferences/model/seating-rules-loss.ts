/*
 * Works out which parts of a teacher's seating rules the sanitizer would drop and words them as
 * messages. It runs the sanitizer itself and compares counts before and after, so the limits live
 * in one place.
 */
import { isRecord } from '#core/is-record.ts';
import { type ItemList, type SeatingRuleMemory, sanitizeSeatingRules } from './seating-rules.ts';

/**
 * A list added to ItemList fails the type check until it has a label. The order here is also the
 * order of the messages about a class.
 */
const LABELS: Record<ItemList, string> = {
  customRules: '自定义规则',
  templates: '规则模板',
  rotationPlans: '轮换计划',
  temporaryLocks: '临时座位锁',
};
const listNames = Object.keys(LABELS) as ItemList[];

/** What the account's copy would lack, in sentences for the teacher. */
export function describeSeatingRulesSyncLoss(value: unknown): string[] {
  if (!isRecord(value)) return ['座位规则数据格式无效，未同步到云端。'];
  // The whole value is sanitized at once because the classes share one byte budget.
  const kept = sanitizeSeatingRules(value);
  // One sentence, however many classes are gone.
  const messages =
    Object.keys(value).length > Object.keys(kept).length ? ['部分班级设置超出云端保存上限，未同步。'] : [];
  for (const [classId, given] of Object.entries(value)) {
    // Classes dropped whole were covered above.
    if (Object.hasOwn(kept, classId)) messages.push(...describeClassLoss(classId, given, kept[classId]));
  }
  return messages;
}

const lengthOf = (list: unknown) => (Array.isArray(list) ? list.length : 0);

function describeClassLoss(classId: string, given: unknown, kept: SeatingRuleMemory | undefined): string[] {
  if (!isRecord(given) || !kept) return [];
  const ofLists = listNames
    .filter((name) => lengthOf(given[name]) > kept[name].length)
    .map((name) => `${classId} 的${LABELS[name]}超出安全保存上限或含无效项目，超出部分未同步。`);
  const ofTemplates = (Array.isArray(given.templates) ? given.templates : []).flatMap((template) => {
    const match = kept.templates.find(({ id }) => id === String(template?.id).trim());
    // With five rules given and three kept, 5 > 3 yields a message.
    return match && lengthOf(template.customRules) > match.customRules.length
      ? [`${classId} 的模板“${match.name}”规则超出安全保存上限，超出部分未同步。`]
      : [];
  });
  return [...ofLists, ...ofTemplates];
}
