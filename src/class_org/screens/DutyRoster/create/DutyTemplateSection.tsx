import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { messageOf } from '#core/request/errors.ts';
import type { DutyResourceTemplate } from '../../../client/duty-template.ts';
import type { DutyRosterContext } from '../../../contract/duty-roster.ts';
import type { DutyTemplateLoad } from './use-duty-template.ts';

/** The template of the link by which the page was opened, and what can be done with it in this class. */
export function DutyTemplateSection({
  template: { slug, data, isError, error },
  context,
  disabled,
  onChoose,
}: {
  template: DutyTemplateLoad;
  context: DutyRosterContext | undefined;
  disabled: boolean;
  onChoose: () => void;
}) {
  if (!slug) return null;
  return (
    <Sheet aria-label="资源值日模板">
      <SheetHead
        kicker={data ? '来自资源中心 · 当前发布版本已通过平台审核' : undefined}
        title={data ? data.title : '资源值日模板'}
      >
        {data && context && !context.roster && (
          <Button disabled={disabled} onClick={onChoose}>
            选择此模板创建
          </Button>
        )}
      </SheetHead>
      <SheetPart className="flex flex-col gap-1 text-small">
        {isError ? (
          <p role="alert">
            {messageOf(error, '值日模板暂不可用')}{' '}
            <a href={`/resources/${encodeURIComponent(slug)}`} className="text-primary hover:text-primary-strong">
              返回资源详情
            </a>
          </p>
        ) : data ? (
          <TemplateFacts template={data} />
        ) : (
          <p role="status">正在核对当前发布的值日模板…</p>
        )}
        {data && context?.roster && <p>当前班级已有生效值日表，不会覆盖。可以切换班级或继续编辑现有表。</p>}
      </SheetPart>
    </Sheet>
  );
}

function TemplateFacts({ template: { cycleDays, layout } }: { template: DutyResourceTemplate }) {
  const { tasks, rules, remarks } = layout;
  return (
    <>
      <p>
        {cycleDays} 天循环 · {tasks.length} 项负责内容。创建时不导入任何学生名单或分配结果。
      </p>
      <p>事项：{tasks.join('、')}</p>
      {rules && <p className="whitespace-pre-line">规则：{rules}</p>}
      {remarks && <p className="whitespace-pre-line">备注：{remarks}</p>}
    </>
  );
}
