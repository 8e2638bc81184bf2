/*
 * Manages the evaluation rules of one class at a time: choose the class, then create, edit or
 * delete its rules. The useEvaluationRules hook supplies the classes, the rights, the rules and
 * the actions, while this component remembers which dialog is open. A button sets the task, the
 * task mounts the matching dialog, and that dialog calls the hook's save or remove and then
 * `close`. The loading, empty and error notes are drawn independently of one another, so an error
 * can stand above rules that are still shown.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { GrowthRule } from '#growth/contract/growth-rules.ts';
import { SettingRow, SettingRows } from '../../SettingRow.tsx';
import { SettingsSection } from '../../SettingsSection.tsx';
import { Waiting } from '../EntryListSection.tsx';
import { DeleteRuleDialog } from './DeleteRuleDialog.tsx';
import { EvaluationRuleDialog } from './EvaluationRuleDialog.tsx';
import { growthRuleSummary } from './rule-form.ts';
import { useEvaluationRules } from './use-evaluation-rules.ts';

/**
 * Editing and deleting carry the rule they are about, and creating has none, so a delete dialog
 * without its rule cannot be expressed.
 */
type Task = { kind: 'new' } | { kind: 'edit' | 'delete'; rule: GrowthRule };

export function EvaluationRuleSettings({ id }: { id: string }) {
  const settings = useEvaluationRules();
  // For `classes` and `rules`, undefined and empty differ: undefined draws neither rows nor a
  // note, while an empty list brings up the sentence that there are none. canManage is to be read
  // together with isReadingRights: the note about view-only access waits until the rights are
  // known, and creating also needs a classId.
  const { classId, classes, canManage, isReadingRights, rules } = settings;
  // Null means no dialog. The dialogs are unmounted then, so each opening starts with fresh fields
  // and no old message. The rule is the one from the row at the moment of the press.
  const [task, setTask] = useState<Task | null>(null);
  // Used by both dialogs for cancelling as well as after success; it touches nothing but the task,
  // and the hook's notice remains.
  const close = () => setTask(null);

  // The edit and new dialogs also need a classId, as the draft is made for that class; the delete
  // dialog does without, since its rule is enough.
  return (
    <SettingsSection
      id={id}
      title="评价规则"
      description="管理评价页使用的规则，修改后会同步到当前班级。"
      actions={
        <Button
          variant="secondary"
          size="sm"
          disabled={!canManage || isReadingRights || !classId}
          onClick={() => setTask({ kind: 'new' })}
        >
          新建规则
        </Button>
      }
    >
      {classes?.length ? (
        <div className="flex flex-wrap items-center gap-3 pb-1">
          <span className="text-small">当前班级</span>
          <Select
            aria-label="评价规则班级"
            value={classId ?? ''}
            disabled={isReadingRights}
            onChange={({ target }) => settings.chooseClass(target.value)}
            className="w-40"
          >
            {classes.map((record) => (
              <option key={record.id} value={record.id}>
                {record.name}
              </option>
            ))}
          </Select>
          {isReadingRights || canManage ? null : <span className="text-small text-warn">当前账户只有查看权限。</span>}
        </div>
      ) : null}
      {settings.problem ? (
        <StatusPanel
          tone="error"
          compact
          title={settings.problem}
          className="my-2"
          action={
            <Button variant="secondary" size="sm" onClick={settings.readAgain}>
              重试
            </Button>
          }
        />
      ) : null}
      {isReadingRights ? <Waiting>加载中…</Waiting> : null}
      {classes?.length === 0 ? (
        <p className="text-ink-3 text-small">当前账号暂无可用班级。组织班级请联系管理员分配，个人班级可自行创建。</p>
      ) : null}
      {settings.isReadingRules && !isReadingRights ? <Waiting>正在读取规则…</Waiting> : null}
      {classId && rules?.length === 0 ? <p className="py-2 text-ink-3 text-small">当前班级暂无评价规则。</p> : null}
      <p role="status" className="text-good text-small">
        {settings.notice}
      </p>
      <SettingRows>
        {rules?.map((rule) => (
          <SettingRow
            key={rule.id}
            label={rule.name}
            description={`${rule.code} · ${growthRuleSummary(rule)} · ${rule.category}`}
          >
            <Button
              variant="ghost"
              size="sm"
              aria-label={`编辑${rule.name}`}
              disabled={!canManage}
              onClick={() => setTask({ kind: 'edit', rule })}
            >
              编辑
            </Button>
            <Button
              variant="ghost"
              size="sm"
              aria-label={`删除${rule.name}`}
              disabled={!canManage}
              onClick={() => setTask({ kind: 'delete', rule })}
            >
              删除
            </Button>
          </SettingRow>
        ))}
      </SettingRows>
      {task?.kind === 'delete' ? (
        <DeleteRuleDialog rule={task.rule} onDelete={settings.remove} onClose={close} />
      ) : null}
      {classId && (task?.kind === 'new' || task?.kind === 'edit') ? (
        <EvaluationRuleDialog
          classId={classId}
          rule={task.kind === 'edit' ? task.rule : undefined}
          onSave={settings.save}
          onClose={close}
        />
      ) : null}
    </SettingsSection>
  );
}
