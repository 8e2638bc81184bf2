/*
 * Plays through the steps of forming teaching groups with fixed sample data. Picking a mode and
 * pressing the button only change local state: the groups, their number and their placeholder rows
 * are the same for every mode. TeachingGroupsPrototype holds that state, including which group is
 * open, and Group merely draws one card and reports clicks. Leaving the page forgets everything,
 * since nothing reaches the draft or a server.
 */
import { ChevronDown, Info, UserRound } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Radio } from '#core/kit/Checkbox.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';

/**
 * The order here is the order of the radio buttons, and the first entry is the one selected at the
 * start. The label is used a second time in the sentence above the generated groups.
 */
const MODES = [
  { key: 'balanced', label: '按成绩均衡', description: '各小组平均学情接近，适合小组竞赛与整体推进。' },
  { key: 'layered', label: '按学科分层', description: '同层学生集中，便于分层布置任务与针对性辅导。' },
  { key: 'custom', label: '自定义拖拽', description: '从名册手动拖入分组，完全按老师的判断组建。' },
] as const;
/**
 * One of the entries themselves, not just a key, so label and description are at hand without a
 * lookup.
 */
type Mode = (typeof MODES)[number];

/**
 * The names serve as React keys and as the mark of the open group, so they have to differ from
 * each other. Two equal names would open and close together.
 */
const GROUPS = ['第1组', '第2组', '第3组', '第4组'];
const MEMBERS = ['a', 'b', 'c', 'd', 'e', 'f'];

/** A look at what groups for teaching will be like. It reads and writes nothing. */
export function TeachingGroupsPrototype() {
  // Compared by identity when the radios are drawn. This works because the state is only ever
  // given entries of MODES, never copies.
  const [mode, setMode] = useState<Mode>(MODES[0]);
  // Goes from false to true and is not set back. Once the groups are shown, another mode changes
  // the sentence above them at once, without a second press of the button.
  const [isGenerated, setGenerated] = useState(false);
  // One name or null, so at most one group is open. With 第1组 open, a click on 第2组 closes the first
  // and opens the second, and another click on 第2组 gives null, which closes it.
  const [openGroup, setOpenGroup] = useState<string | null>(null);

  return (
    <Sheet>
      <SheetHead
        title="教学小组"
        count={<StatusBadge tone="warning">流程预览</StatusBadge>}
        description="教学小组用于分层教学与小组评价，功能开发中；小组将复用班级的真实名册，本页不写入任何数据。"
      />
      <SheetPart>
        <section aria-label="分组方式">
          <h3 className="flex items-center gap-2 font-semibold text-body text-ink">
            分组方式 <StatusBadge>示例，不保存</StatusBadge>
          </h3>
          <div role="radiogroup" aria-label="选择分组方式" className="mt-2 grid gap-2 md:grid-cols-3">
            {MODES.map((one) => (
              <Radio
                key={one.key}
                name="teaching-grouping-mode"
                checked={one === mode}
                onChange={() => setMode(one)}
                className={classNames(
                  'items-start rounded-control border px-3 py-2.5 transition-colors',
                  one === mode ? 'border-primary bg-primary-soft' : 'border-line-strong hover:bg-sunken',
                )}
              >
                <span>
                  <span className="block text-ink">{one.label}</span>
                  <span className="block text-note">{one.description}</span>
                </span>
              </Radio>
            ))}
          </div>
        </section>
      </SheetPart>
      <SheetPart>
        <section aria-label="教学小组列表">
          <div className="flex items-center justify-between">
            <h3 className="font-semibold text-body text-ink">我的分组</h3>
            <Button
              variant="secondary"
              onClick={() => {
                setGenerated(true);
                // Pressing the button again gives the same groups, so closing the open one is what
                // makes it look like a fresh start.
                setOpenGroup(null);
              }}
            >
              生成分组
            </Button>
          </div>
          {isGenerated ? (
            <>
              <p className="mt-1 text-small">已按「{mode.label}」生成示例结构，不保存；正式版将基于真实名册计算。</p>
              <div className="mt-2 grid items-start gap-x-6 md:grid-cols-2">
                {GROUPS.map((name) => (
                  <Group
                    key={name}
                    name={name}
                    isOpen={name === openGroup}
                    onToggle={() => setOpenGroup(name === openGroup ? null : name)}
                  />
                ))}
              </div>
            </>
          ) : (
            <div className="mt-3 rounded-sheet border border-line-strong border-dashed bg-sunken/55 px-6 py-5 text-center">
              <h4 className="font-semibold text-body text-ink">还没有生成分组</h4>
              <p className="text-small">
                选择上方分组方式后点击「生成分组」，即可查看示例小组卡结构；本页为界面原型，不产生任何写入。
              </p>
            </div>
          )}
        </section>
      </SheetPart>
      <SheetPart className="flex items-start gap-2 text-note">
        <Info aria-hidden className="mt-0.5" />
        <p>正式版将从真实班级名册创建分组，写入统一经 Core 完成；教学小组仅用于分层教学与评价，不影响行政班归属。</p>
      </SheetPart>
    </Sheet>
  );
}

/**
 * Keeps no state of its own. If each card knew whether it is open, opening one could not close
 * another.
 */
function Group({ name, isOpen, onToggle }: { name: string; isOpen: boolean; onToggle: () => void }) {
  // The button stays in place and only the rows below it come and go, so keyboard focus remains on
  // it after a toggle. Its aria-expanded tells a screen reader what the turned arrow shows to the
  // eye.
  return (
    <div className="border-line border-b">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className="flex w-full items-center gap-3 py-2.5 text-left text-small focus-visible:-outline-offset-2"
      >
        <span className="font-semibold text-body text-ink">{name}</span>
        <StatusBadge>-- 人</StatusBadge>
        <span className="flex items-center gap-1 text-ink-3">
          <UserRound aria-hidden className="size-3.5" />
          组长：待指定
        </span>
        <ChevronDown aria-hidden className={classNames('ml-auto transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <div className="pb-3">
          <ul aria-label={`${name}成员占位列表`}>
            {MEMBERS.map((member) => (
              <li key={member} className="flex items-center gap-3 py-1.5">
                <span className="size-7 rounded-full bg-line" />
                <span className="h-3 w-16 rounded-stamp bg-line" />
                <span className="ml-auto h-3 w-8 rounded-stamp bg-line" />
              </li>
            ))}
          </ul>
          <p className="text-ink-3 text-note">成员占位（示例结构，不保存）</p>
        </div>
      )}
    </div>
  );
}
