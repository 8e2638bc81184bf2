/*
 * Shows a fixed profile page: a teacher card, a list of working principles and a notice that the
 * data is made up and kept in memory. It takes no props and holds no state, so the class label and
 * the constant below supply what varies in its text.
 */
import { Bell, Database, Info, ShieldCheck } from 'lucide-react';
import { ReferenceList, ReferenceListRow, ReferenceSection, ToneIcon } from '../pieces.tsx';
import { CLASS_LABEL } from '../reference-page.ts';

/**
 * The title is also the React key of its row, so two entries must not share one. `Icon` is
 * capitalised because JSX treats a lower-case tag as a plain HTML element.
 */
const PRINCIPLES = [
  { title: '权限由服务端返回', meta: '前端不根据角色名称推断', Icon: ShieldCheck },
  { title: 'Core 是事实来源', meta: '本参考页不拥有事实写入客户端', Icon: Database },
  { title: '提醒保持克制', meta: '只提醒可处理且有明确下一步的事项', Icon: Bell },
  { title: '状态解释', meta: '明确区分无数据、无权限、系统错误和冲突', Icon: Info },
];

/**
 * The rows have no press handler: they explain how the page works and change nothing.
 */
export function ReferenceProfileView() {
  return (
    <>
      <div className="flex items-center gap-3 rounded-sheet border border-line bg-sheet p-4">
        <span className="grid size-14 place-items-center rounded-full bg-primary-soft font-semibold text-primary">
          教师
        </span>
        <div>
          <p className="font-semibold text-ink text-lead">预览教师</p>
          <p className="text-small">{CLASS_LABEL} · 班主任工作视角</p>
        </div>
      </div>
      <ReferenceSection title="参考设置">
        <ReferenceList>
          {PRINCIPLES.map(({ title, meta, Icon }) => (
            <ReferenceListRow
              key={title}
              leading={
                <ToneIcon tone="green">
                  <Icon />
                </ToneIcon>
              }
              title={title}
              meta={meta}
            />
          ))}
        </ReferenceList>
      </ReferenceSection>
      <div className="rounded-sheet border border-line-strong border-dashed p-3 text-small">
        <h2 className="font-semibold text-ink">参考页数据说明</h2>
        <p className="mt-1">所有学生、评价、考勤、成绩和座位均为虚构预览数据，只保存在当前页面内存中。</p>
      </div>
    </>
  );
}
