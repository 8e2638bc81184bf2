/*
 * Gathers what the evaluation-rules screen needs for the selected class: the classes, whether
 * rules may be managed, the active rules, one problem text and the writes. The selected class id
 * is shared state outside this hook, and the rules load follows it. Saving and removing both pass
 * through `write`, which sends, reads the rules again and then sets the notice.
 */
import { useEffect, useState } from 'react';
import { useClasses } from '#core/classes/use-classes.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { setSelectedClassId, useSelectedClassId } from '#core/request/request-context.ts';
import { deleteGrowthRule, listGrowthRules, saveGrowthRule } from '#growth/client/growth-rules.ts';
import type { GrowthRule, GrowthRuleDraft } from '#growth/contract/growth-rules.ts';
import { describeGrowthError } from '#growth/model/growth-errors.ts';
import { useMayGivePoints } from '#growth/parts/use-may-give-points.ts';

const isActive = ({ status }: GrowthRule) => status === 'ACTIVE';

/** The rules by which one class is evaluated: the class that the workbench is about. */
export function useEvaluationRules() {
  const classId = useSelectedClassId();
  const classes = useClasses();
  const rights = useMayGivePoints();
  // The class id is part of the key, so another class has its own entry. Without a class nothing
  // is asked for.
  const rules = useLoad(
    ['settings', 'evaluation-rules', classId],
    async (signal) => (classId ? (await listGrowthRules(classId, false, signal)).filter(isActive) : []),
    classId !== null,
  );
  const [notice, setNotice] = useState('');

  // Only a list that was read says that a class is gone.
  const listed = classes.isPlaceholderData ? undefined : classes.data;
  // A selection that isn't among the classes is replaced by the first one, or by null if there are
  // none. Placeholder data is passed over, or a valid choice could be dropped before the real list
  // has come.
  useEffect(() => {
    if (listed && !listed.some(({ id }) => id === classId)) setSelectedClassId(listed[0]?.id ?? null);
  }, [listed, classId]);

  // A failed send rejects to the caller and leaves the notice empty, since the text is set last.
  async function write(send: () => Promise<unknown>, done: string) {
    setNotice('');
    await send();
    await rules.refetch();
    setNotice(done);
  }

  // The first failure in this order is the one shown: classes, then rights, then rules.
  const problem =
    (classes.isError && describeGrowthError(classes.error, '暂时无法读取评价规则权限。')) ||
    (rights.isError && messageOf(rights.error, '暂时无法连接日常工作服务')) ||
    (rules.isError && describeGrowthError(rules.error, '暂时无法读取评价规则。')) ||
    '';

  return {
    classId,
    classes: classes.data,
    isReadingRights: rights.isPending || classes.isPending,
    canManage: rights.data === true,
    rules: rules.data,
    isReadingRules: rules.isLoading,
    problem,
    readAgain: () => void Promise.all([classes.refetch(), rights.refetch(), rules.refetch()]),
    notice,
    chooseClass(id: string) {
      setNotice('');
      setSelectedClassId(id);
    },
    // A draft with an expected version is an edit, which decides the wording of the notice.
    save: (draft: GrowthRuleDraft) =>
      write(() => saveGrowthRule(draft), draft.expectedVersion ? '评价规则已更新。' : '评价规则已保存。'),
    remove: ({ id, name }: GrowthRule) => write(() => deleteGrowthRule(id), `评价规则「${name}」已删除。`),
  };
}
