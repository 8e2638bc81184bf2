/*
 * Draws a fixed explanatory table of which existing capability each module would rest on, followed
 * by two short lists of what can and cannot be reused. It takes no props and reads no state, so
 * nothing done in the phone changes it.
 */
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';

/**
 * Each row is module, source and boundary, in the order of the table's columns. The module name
 * doubles as the React key, so it must stay distinct. With "as const" each row is a fixed tuple,
 * which lets the map below destructure it without undefined in the types.
 */
const ROWS = [
  ['学生与班级', '班级名册', '只读取服务端授权成员'],
  ['快速评价', 'growth_reverse 双账回滚', '成长值与星粒同一命令'],
  ['课堂考勤', 'daily_work attendance', '暂存/提交才产生事实'],
  ['作业跟踪', '任务与提交状态', '状态更正保留历史'],
  ['成绩管理', 'grade_correct_score', '补录与改分共用授权'],
  ['座位管理', 'seating_plan_save', '版本冲突拒绝覆盖'],
] as const;

/** Beside the phone, where there is room: what of it exists, and where it ends. */
export function ReuseMap() {
  // Below the xl width CSS hides the sheet, though React still renders it. The shell's grid gains
  // its second column at the same breakpoint, so the two must change together.
  return (
    <Sheet className="max-xl:hidden">
      <SheetHead
        kicker="Kelvo reuse map"
        title="复用的是交互模型，不是第二套业务"
        description="参考页把高频教师任务放进一个移动端外壳；正式落地时，每个模块仍调用 Kelvo 已有的 Core 权威能力。"
      />
      <Table>
        <thead>
          <tr>
            <th>参考模块</th>
            <th>现有权威能力</th>
            <th>接入边界</th>
          </tr>
        </thead>
        <tbody>
          {ROWS.map(([module, source, boundary]) => (
            <tr key={module}>
              <th scope="row">{module}</th>
              <td>{source}</td>
              <td>{boundary}</td>
            </tr>
          ))}
        </tbody>
      </Table>
      <SheetPart className="grid grid-cols-2 gap-6 text-small">
        <div>
          <h3 className="font-semibold text-good">可以复用</h3>
          <p className="mt-1">移动端外壳、状态胶囊、批量选择、确认流程、冲突反馈与模块端口。</p>
        </div>
        <div>
          <h3 className="font-semibold text-bad">不能直接复用</h3>
          <p className="mt-1">预览夹具、内存状态、模拟成功提示，以及任何绕开 Core 的写入实现。</p>
        </div>
      </SheetPart>
    </Sheet>
  );
}
