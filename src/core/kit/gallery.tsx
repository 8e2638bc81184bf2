/*
 * Mounts a single page that shows the kit's components side by side, with each group of samples
 * written as its own function. Gallery holds the dark setting and spreads the groups over three
 * columns on wide screens. The group functions take no props, so whatever a sample changes stays
 * in the state of its own group. Group and Row supply headings and spacing. The end of the module
 * calls the two page-wide starters first and then renders the tree inside a router, which the
 * samples with a `to` path need.
 */
import './theme.css';
import {
  Archive,
  ArrowDownToLine,
  ArrowUp,
  CalendarCheck,
  ChevronRight,
  Ellipsis,
  LayoutGrid,
  RotateCw,
  Settings,
  TableProperties,
  Trash2,
} from 'lucide-react';
import { type ReactNode, StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { localAvatarUrl } from '#core/avatars/avatar-addresses.ts';
import { ignoreHeldEnter } from '#core/page/held-enter.ts';
import { BrandMark } from './BrandMark.tsx';
import { Button, IconButton } from './Button.tsx';
import { Checkbox, Radio, Switch } from './Checkbox.tsx';
import { Chip } from './Chip.tsx';
import { CollapsibleSection } from './CollapsibleSection.tsx';
import { ConfirmButton } from './ConfirmButton.tsx';
import { ContextMenu, useContextMenu } from './ContextMenu.tsx';
import { CountUp } from './CountUp.tsx';
import { DateInput } from './DateInput.tsx';
import { DatePicker } from './DatePicker.tsx';
import { Dialog } from './Dialog.tsx';
import { Drawer } from './Drawer.tsx';
import { EnteredName } from './EnteredName.tsx';
import { Fact, Facts } from './Facts.tsx';
import { Field } from './Field.tsx';
import { Figure, FigureGrid } from './FigureGrid.tsx';
import { HubFrame } from './HubFrame.tsx';
import { InfoHint } from './InfoHint.tsx';
import { LimitedTextarea } from './LimitedField.tsx';
import { Menu, MenuCheckbox, MenuItem, MenuLine } from './Menu.tsx';
import { PageHeader, PageShell } from './PageShell.tsx';
import { PasswordInput } from './PasswordInput.tsx';
import { PasteArea } from './PasteArea.tsx';
import { Popover } from './Popover.tsx';
import { ProgressBar, ProgressRing } from './Progress.tsx';
import { QrCode } from './QrCode.tsx';
import { RadioCard } from './RadioCard.tsx';
import { SearchBox } from './SearchBox.tsx';
import { Segmented } from './Segmented.tsx';
import { Select } from './Select.tsx';
import { Sheet, SheetHead, SheetPart } from './Sheet.tsx';
import { SidePanel } from './SidePanel.tsx';
import { CardSkeleton, ListSkeleton, Skeleton, TextSkeleton } from './Skeleton.tsx';
import { Slider } from './Slider.tsx';
import { Stamp, StateDot } from './Stamp.tsx';
import { StatusBadge, Tag } from './StatusBadge.tsx';
import { StatusPanel } from './StatusPanel.tsx';
import { Steps } from './Steps.tsx';
import { StoredNow } from './StoredNow.tsx';
import { ListRow, Table } from './Table.tsx';
import { Tabs } from './Tabs.tsx';
import { Textarea, TextInput } from './TextInput.tsx';
import { startTooltips } from './tooltips.ts';
import { Yabao } from './Yabao.tsx';

/** Here no service draws faces. */
function Face({ name, className }: { name: string; className: string }) {
  // The alt text is empty because the name is written beside the face wherever one is drawn here,
  // and a screen reader would otherwise read it twice. The fallback is the first character of the
  // name: 陈 for 陈思远.
  return <AvatarImage src={localAvatarUrl(name)} alt="" fallback={name[0]} className={className} />;
}

/**
 * The groups are dealt out by hand to three column wrappers, which stack in source order below the
 * `xl` width. A new group shows up only once it is placed in one of them.
 */
function Gallery() {
  // `has` asks only whether the key is present, so `?dark` and `?dark=0` both start dark. The
  // address supplies the first value only; after that the switch decides, and the address is not
  // rewritten.
  const [dark, setDark] = useState(new URLSearchParams(window.location.search).has('dark'));
  // The class goes on the html element, which lies outside the React root. The second argument
  // sets or removes it outright, so a repeated render gives the same result. A bare toggle would
  // undo itself when StrictMode renders twice in development.
  document.documentElement.classList.toggle('dark', dark);
  // `*:min-w-0` lets each column become narrower than its content. Grid items otherwise keep at
  // least their content's minimum width, and a wide table would stick out of its column.
  return (
    <main className="mx-auto max-w-360 md:p-7">
      <PageHeader
        title={
          <span className="flex items-center gap-2">
            <BrandMark />
            课岚 · 组件总览
          </span>
        }
        description="纸上有格，格里有字，此刻有叶"
        actions={
          <Switch checked={dark} onChange={(event) => setDark(event.target.checked)}>
            深色
          </Switch>
        }
      />
      <div className="grid items-start gap-x-7 *:min-w-0 xl:grid-cols-[424px_424px_480px]">
        <div>
          <Buttons />
          <Choices />
          <Dates />
          <Loading />
        </div>
        <div>
          <Fields />
          <States />
          <Records />
          <Panels />
          <Foldable />
        </div>
        <div>
          <Floating />
          <Surfaces />
          <Pages />
        </div>
      </div>
    </main>
  );
}

/**
 * The button with `data-armed` is a still picture of the confirming state, with the same words as
 * `confirmText`. The live ConfirmButton stands to its left, so both looks can be compared without
 * pressing anything.
 */
function Buttons() {
  // Counts the calls of `onConfirm` and is shown at the end of the row. A press that does not
  // confirm leaves the number as it was.
  const [moved, setMoved] = useState(0);
  // `loading` is shown twice: once on a button that has its own text, and once with `loadingText`
  // and no children at all.
  return (
    <Group title="按钮" note="高 36 · 大 44 · 小 28 · 圆角 6">
      <Row>
        <Button>保存</Button>
        <Button loading>保存</Button>
        <Button disabled>保存</Button>
        <Button variant="ghost" disabled>
          保存
        </Button>
      </Row>
      <Row>
        <Button variant="secondary">
          <RotateCw />
          重新加载
        </Button>
        <Button variant="secondary" loading loadingText="加载中…" />
        <Button variant="ghost">取消</Button>
        <IconButton variant="secondary" label="更多">
          <Ellipsis />
        </IconButton>
        <IconButton label="设置">
          <Settings />
        </IconButton>
      </Row>
      <Row>
        <ConfirmButton variant="danger" confirmText="确认移入回收站？" onConfirm={() => setMoved(moved + 1)}>
          <Trash2 />
          移入回收站
        </ConfirmButton>
        <Button variant="danger" data-armed="">
          确认移入回收站？
        </Button>
        <span className="text-note">已移入 {moved} 次</span>
      </Row>
      <Row>
        <Button size="lg">开始点名</Button>
        <Button variant="secondary" size="sm">
          重试
        </Button>
        <a href="#links" className="text-primary">
          查看当前授权
        </a>
      </Row>
    </Group>
  );
}

/**
 * The four states are independent of each other, so a choice in one control leaves the others
 * alone. The checkboxes, radios and switches below them are given starting values at most and need
 * no state here.
 */
function Choices() {
  // Holds an option's `value`, not its label: `all` stands for 全部. A start value that matches no
  // option would leave the control without a valid choice.
  const [view, setView] = useState('all');
  const [range, setRange] = useState('week');
  // Here the state is the shown text itself. The chips are mapped from the same three strings, and
  // one is pressed when its name equals the state. Pressing it again sets the same name, so a chip
  // cannot be switched off, only replaced by another.
  const [session, setSession] = useState('上午场');
  // Starts on the first tab. Only the 晚修 tab passes a `count`, so tabs with and without a number
  // stand next to each other.
  const [tab, setTab] = useState('day');
  // 单周 and 双周 share the name `week`, which is how radios form one group with a single choice. The
  // card is named `source`, so choosing it does not clear them.
  return (
    <Group title="选择" note="胶囊用来选，方角用来做">
      <Row>
        <Segmented
          ariaLabel="名册视图"
          value={view}
          onChange={setView}
          options={[
            { value: 'all', label: '全部' },
            { value: 'watch', label: '待关注' },
            { value: 'archived', label: '已归档' },
          ]}
        />
        <Segmented
          ariaLabel="时间范围"
          size="sm"
          value={range}
          onChange={setRange}
          options={[
            { value: 'day', label: '日' },
            { value: 'week', label: '周' },
            { value: 'month', label: '月' },
          ]}
        />
      </Row>
      <div className="flex gap-2">
        {['上午场', '下午场', '晚修场'].map((name) => (
          <Chip key={name} pressed={session === name} onClick={() => setSession(name)}>
            {name}
          </Chip>
        ))}
      </div>
      <Tabs
        ariaLabel="汇总"
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'day', label: '当日汇总' },
          { value: 'morning', label: '上午' },
          { value: 'evening', label: '晚修', count: 2 },
        ]}
      />
      <Row>
        <Checkbox defaultChecked>全选</Checkbox>
        <Checkbox>未选</Checkbox>
        <Checkbox indeterminate>部分</Checkbox>
        <Radio name="week" defaultChecked>
          单周
        </Radio>
        <Radio name="week">双周</Radio>
        <RadioCard name="source" defaultChecked description="从表格或文档中复制">
          文本导入
        </RadioCard>
      </Row>
      <Row>
        <Switch defaultChecked>显示周六</Switch>
        <Switch>显示周日</Switch>
        <Switch disabled>停用</Switch>
        <Checkbox disabled>停用</Checkbox>
        <Checkbox disabled defaultChecked>
          停用
        </Checkbox>
      </Row>
    </Group>
  );
}

/**
 * Samples with `defaultValue` keep what is typed by themselves. Those with `value` show only what
 * they are given, so each needs one of the states below and a handler that writes back to it.
 */
function Fields() {
  // Goes nowhere but back into the search box; no list is filtered by it.
  const [words, setWords] = useState('');
  // Shared by the limited text area and the paste area, so an edit in one shows in the other as
  // well. It starts with 10 characters, half of the 20 that the limited one allows.
  const [note, setNote] = useState('上午请假，家长已来电');
  // DateInput takes and returns the day as text, year first. The DatePicker sample in Dates works
  // with a Date object instead, so the two states are not interchangeable.
  const [day, setDay] = useState('2026-05-12');
  // The error under 入学年份 is fixed text. It has the words of validateEnrollmentYear, which would
  // indeed refuse 24, but no validator runs here, so the message stays whatever is typed.
  return (
    <Group title="输入" note="高 36 · 手机 44">
      <div className="grid grid-cols-2 gap-3">
        <Field label="班级名称" required>
          <TextInput placeholder="例如：初二3班" />
        </Field>
        <Field label="班级名称" required>
          <TextInput defaultValue="初二3班" />
        </Field>
        <Field label="入学年份" required error="请输入四位入学年份。">
          <TextInput defaultValue="24" />
        </Field>
        <Field label="学校" hint="由学校管理员维护">
          <TextInput defaultValue="青禾实验学校" disabled />
        </Field>
        <Field label="考勤备注">
          <StoredNow name="备注" value="已联系家长，孩子住院" />
          <LimitedTextarea maxLength={20} value={note} onValueChange={setNote} />
        </Field>
        <Field label="粘贴的内容">
          <PasteArea value={note} onValueChange={setNote} />
        </Field>
        <Field label="切换班级">
          <Select>
            <option>初二3班</option>
            <option>初二5班</option>
          </Select>
        </Field>
        <Field label="考勤日期">
          <DateInput value={day} onChange={setDay} clearable />
        </Field>
        <Field label="说明" hint="不限字数">
          <Textarea />
        </Field>
        <Field label="密码">
          <PasswordInput defaultValue="not-a-secret" />
        </Field>
        <Field label="小：只在表格行里">
          <Select small>
            <option>监护人电话</option>
            <option>不导入</option>
          </Select>
        </Field>
        <Field label="查找">
          <SearchBox value={words} onChange={setWords} placeholder="搜索姓名、学号或首字母" />
        </Field>
        <Field label="停用">
          <Select disabled>
            <option>初二3班</option>
          </Select>
        </Field>
      </div>
    </Group>
  );
}

/**
 * Nothing here has state; every tone and look is a literal. The remove handler of EnteredName is
 * empty, so the name stays after its button is pressed.
 */
function States() {
  // 已归档 passes no tone and so shows the badge's default. The dots have no text inside them, which
  // is why each needs a `label` to say what it means.
  return (
    <Group title="状态" note="印章一个字，徽标一个词">
      <Row>
        <Stamp tone="good">正</Stamp>
        <Stamp tone="warn">迟</Stamp>
        <Stamp tone="info">假</Stamp>
        <Stamp tone="bad">缺</Stamp>
        <Stamp tone="void">废</Stamp>
        <Stamp tone="good" quiet>
          正
        </Stamp>
      </Row>
      <div className="flex gap-2">
        <StatusBadge tone="success">已发布</StatusBadge>
        <StatusBadge tone="warning">草稿</StatusBadge>
        <StatusBadge tone="danger">已驳回</StatusBadge>
        <StatusBadge tone="info">进行中</StatusBadge>
        <StatusBadge>已归档</StatusBadge>
      </div>
      <div className="flex gap-2">
        <Tag>班长</Tag>
        <Tag>数学科代表</Tag>
        <Tag club>篮球</Tag>
        <EnteredName name="数学科代表" onRemove={() => {}} />
      </div>
      <div className="flex gap-[5px]">
        <StateDot look="ring" label="已完成" />
        <StateDot look="half" label="补交" />
        <StateDot look="full" label="缺交" />
        <StateDot look="dotted" label="未登记" />
      </div>
    </Group>
  );
}

/**
 * Each pupil stands for one look of a table row, and `state` names it in the last column. Records
 * compares these very words, so 选中 and 未保存 must be changed in both places or the row loses its
 * mark. Scores are strings: 92.0 keeps its zero, and a dash can stand where there is no score.
 * Names serve as React keys and must differ.
 */
const pupils = [
  { name: '陈思远', number: '20240301', score: '96.5', state: '默认' },
  { name: '李雨桐', number: '20240302', score: '92.0', state: '悬停' },
  { name: '黄梓轩', number: '20240307', score: '88.0', state: '选中' },
  { name: '孙逸', number: '20240311', score: '—', state: '未保存' },
];

/**
 * The list rows show both ways of reacting to a press: 胡静 is given a path in `to`, 曹睿 a handler in
 * `onClick`. The figures likewise come with a path and without one.
 */
function Records() {
  // `|| undefined` matters for `data-changed`: React writes a false data attribute out as the text
  // "false", and a selector that asks only for its presence would match every row. Undefined
  // leaves it out. `aria-selected` needs no such step, since false is a meaningful value there.
  return (
    <Group title="表格与数格" note="行 44 · 表头 36">
      <Sheet>
        <Table>
          <thead>
            <tr>
              <th>
                <span className="inline-flex items-center gap-1">
                  姓名
                  <ArrowUp className="size-3" />
                </span>
              </th>
              <th>学号</th>
              <th>出勤</th>
              <th data-number>成绩</th>
              <th />
            </tr>
          </thead>
          <tbody>
            {pupils.map((pupil) => (
              <tr
                key={pupil.name}
                aria-selected={pupil.state === '选中'}
                data-changed={pupil.state === '未保存' || undefined}
              >
                <th scope="row">
                  <span className="flex items-center gap-2">
                    <Face name={pupil.name} className="size-7" />
                    <span className="kit-name">{pupil.name}</span>
                  </span>
                </th>
                <td>{pupil.number}</td>
                <td className="text-good">正常</td>
                <td data-number>{pupil.score}</td>
                <td className="text-note">{pupil.state}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      </Sheet>
      <FigureGrid>
        <Figure label="今日出勤" value={<CountUp value={42} />} unit="/ 45" icon={<CalendarCheck />} />
        <Figure label="作业待交" value={6} to="/homework" />
        <Figure label="待跟进" value={3} />
        <Figure label="未绑定" value={2} />
      </FigureGrid>
      <Sheet>
        <ListRow avatar={<Face name="胡静" className="size-9" />} title="胡静" note="病假，家长已来电" to="/students/1">
          <StatusBadge tone="info">请假</StatusBadge>
        </ListRow>
        <ListRow avatar={<Face name="曹睿" className="size-9" />} title="曹睿" note="连续两天未到校" onClick={() => {}}>
          <StatusBadge tone="danger">缺勤</StatusBadge>
        </ListRow>
      </Sheet>
    </Group>
  );
}

/**
 * The section's summary is only a heading, so `toggleLabel` says in words what the toggle does.
 * The slider has no visible label either and is named by `aria-label`; it starts at 50 and keeps
 * its own value.
 */
function Foldable() {
  return (
    <Group title="收起与展开" note="记得上次的样子">
      <CollapsibleSection
        storageKey="kit"
        toggleLabel="展开或收起家长邀请"
        summary={<h3 className="font-semibold text-ink text-lead">家长邀请</h3>}
        className="rounded-sheet border border-line bg-sheet"
      >
        <div className="flex items-center gap-4 px-5 pb-4">
          <QrCode text="https://kelan.example.cn/parent/join?token=kit" label="邀请二维码" className="size-28" />
          <Slider aria-label="权重" defaultValue={50} className="flex-1" />
        </div>
      </CollapsibleSection>
    </Group>
  );
}

/**
 * The panels differ in `tone`, in `compact` and in whether they offer an action. Those for missing
 * permission and for loading offer none, as a reload button would not help in either case.
 */
function Panels() {
  // One element is enough for the four panels that use it: a React element is only a description,
  // and each place mounts a button of its own. It has no handler, so a press changes nothing.
  const reload = (
    <Button variant="secondary" size="sm">
      重新加载
    </Button>
  );
  // The description in the last panel is long on purpose: with a short one, nobody could tell
  // whether `mobileInline` keeps it to a single line on a narrow screen.
  return (
    <Group title="状态面板" note="页内 · 紧凑">
      <StatusPanel
        illustration={<Yabao mood="sleep" />}
        title="名册是空的，快来添加吧！"
        description="导入学生名单，即刻开始考勤、作业与成长管理。"
        action={
          <>
            <Button>导入名册</Button>
            <Button variant="secondary">手动添加</Button>
          </>
        }
      />
      <StatusPanel title="暂无记录" description="登记后显示在这里。" />
      <StatusPanel
        compact
        tone="error"
        title="服务暂时不可用"
        description="暂时无法连接考勤服务，请检查网络后重试。"
        action={reload}
      />
      <StatusPanel
        compact
        tone="permission"
        title="当前账号无权访问"
        description="当前工作身份没有查看该班级考勤的权限。"
      />
      <StatusPanel
        compact
        tone="conflict"
        title="数据已被其他人更新"
        description="请重新读取后再修改。"
        action={reload}
      />
      <StatusPanel compact tone="loading" title="正在读取班级" description="名册较大时需要几秒。" />
      <StatusPanel
        compact
        tone="success"
        title="考勤已保存，页面尚未同步"
        description="请重新加载确认。"
        action={reload}
      />
      <StatusPanel
        mobileInline
        title="暂无通知"
        description="新的通知会显示在这里，这一行很长很长很长很长很长很长，只显示一行。"
        action={reload}
      />
    </Group>
  );
}

function Dates() {
  // Months count from 0 in this constructor, so 4 is May and the day is 15 May 2026 in local time.
  // A fixed day keeps the sample the same on every visit, where today's date would change the
  // month shown.
  const [day, setDay] = useState(new Date(2026, 4, 15));
  // The wrapper draws the border, padding and shadow around the picker. Without `w-fit` it would
  // stretch to the full column, because Group lays its children out in a flex column.
  return (
    <Group title="日期选择" note="格 40 · 宽 304">
      <div className="w-fit rounded-pop border border-line bg-raised p-3 shadow-pop">
        <DatePicker selected={day} onSelect={setDay} />
      </div>
    </Group>
  );
}

/**
 * Nothing is being loaded; all numbers are fixed. The ring takes its `percent` and the text in its
 * middle separately, so the 93 stands in two places and both must change together.
 */
function Loading() {
  // The exclamation mark in `rounded-full!` makes the rule important, so the round shape wins over
  // an ordinary radius class on the same element, whatever their order in the stylesheet.
  return (
    <Group title="骨架与进度">
      <div className="flex items-center gap-3">
        <Skeleton className="size-9 rounded-full!" />
        <div className="flex-1">
          <TextSkeleton lines={2} />
        </div>
      </div>
      <ListSkeleton rows={2} />
      <CardSkeleton />
      <ProgressBar percent={64} label="正在上传" />
      <ProgressRing percent={93} label="出勤率">
        <span className="block font-semibold text-figure text-ink">
          93<span className="text-note">%</span>
        </span>
        <span className="text-note">出勤率</span>
      </ProgressRing>
    </Group>
  );
}

function SeatMenu() {
  // The type argument is the kind of value the menu is opened for, here a pupil's name.
  const menu = useContextMenu<string>();
  // The props from `menu.on` tie the button to a value, and the child function of ContextMenu
  // builds the items from that value: 陈思远 gives 锁定陈思远的座位. One menu can thus serve many targets,
  // each with its own `menu.on`.
  return (
    <>
      <Button variant="secondary" {...menu.on('陈思远')}>
        右键或长按
      </Button>
      <ContextMenu menu={menu} label="座位">
        {(name) => <MenuItem>锁定{name}的座位</MenuItem>}
      </ContextMenu>
    </>
  );
}

/**
 * Two ways of opening meet here. The dialog, drawer and side panel follow state held in this
 * function, while the menu and popover are handed a `trigger` element and need no open state here.
 */
function Floating() {
  // One state serves both dialog buttons. Null means closed; the other values choose the content:
  // `long` gives twenty fields, 班级名称 1 to 班级名称 20, to make the dialog scroll, and `short` gives a
  // single one.
  const [dialog, setDialog] = useState<'short' | 'long' | null>(null);
  // Kept outside the dialog, so a chosen date is still there when the dialog is opened again. It
  // has nothing to do with the `day` in Fields.
  const [day, setDay] = useState('2026-05-12');
  // The button only sets this to true; the way back to false is the drawer's `onClose`.
  const [drawer, setDrawer] = useState(false);
  // Unlike the drawer's button, this one toggles, so a second press closes the panel. SidePanel
  // gets no `open` flag: it is told whom it is about, and undefined means nobody.
  const [panel, setPanel] = useState(false);
  // Names of the ticked columns, replaced by a new array on each change, since React skips the
  // update when it is handed the same array. Ticking 作业 gives 出勤 and 作业; unticking 出勤 then leaves
  // 作业. The order is that of ticking, which does not matter to `includes`.
  const [columns, setColumns] = useState(['出勤']);
  // 保存修改 has no click handler: it is a submit button, and the dialog's `onSubmit` does the
  // closing. In the popover the child function receives `close`, so the button inside can shut it
  // without any state here.
  return (
    <Group title="浮层" note="对话框 · 抽屉 · 菜单 · 浮卡 · 提示">
      <Row>
        <Button variant="secondary" onClick={() => setDialog('short')}>
          对话框
        </Button>
        <Button variant="secondary" onClick={() => setDialog('long')}>
          长对话框
        </Button>
        <Button variant="secondary" onClick={() => setDrawer(true)}>
          抽屉
        </Button>
        <Button variant="secondary" onClick={() => setPanel(!panel)}>
          侧栏
        </Button>
        <Wizard />
        <SeatMenu />
      </Row>
      <Row>
        <Menu
          trigger={
            <IconButton variant="secondary" label="更多">
              <Ellipsis />
            </IconButton>
          }
          align="start"
        >
          <MenuItem onClick={() => {}}>
            <Archive />
            回收站
          </MenuItem>
          <MenuItem to="/export">
            <ArrowDownToLine />
            导出名册
          </MenuItem>
          {['出勤', '作业'].map((name) => (
            <MenuCheckbox
              key={name}
              checked={columns.includes(name)}
              onChange={(checked) => setColumns(checked ? [...columns, name] : columns.filter((c) => c !== name))}
            >
              {name}
            </MenuCheckbox>
          ))}
          <MenuLine />
          <MenuItem danger onClick={() => {}}>
            <Trash2 />
            删除班级
          </MenuItem>
        </Menu>
        <Popover label="筛选" trigger={<Button variant="secondary">浮卡</Button>}>
          {(close) => (
            <Button variant="secondary" size="sm" onClick={close}>
              知道了
            </Button>
          )}
        </Popover>
        <InfoHint items={[{ title: '出勤率怎么算', description: '实到（含迟到）除以应到；休学与长期请假不计入。' }]} />
        <span data-tooltip="5月12日 · 迟到 1 次">带提示的字</span>
      </Row>
      <Dialog
        open={dialog !== null}
        onClose={() => setDialog(null)}
        onSubmit={() => setDialog(null)}
        title="编辑班级资料"
        description="修改当前班级的名称。学生名册与历史记录不会改变，修改将保留审计记录。"
        footer={
          <>
            <Button variant="secondary" onClick={() => setDialog(null)}>
              取消
            </Button>
            <Button type="submit">保存修改</Button>
          </>
        }
      >
        {(dialog === 'long' ? Array.from({ length: 20 }, (_, i) => `班级名称 ${i + 1}`) : ['班级名称']).map((label) => (
          <Field key={label} label={label} className="mb-3">
            <TextInput defaultValue="初二3班" />
          </Field>
        ))}
        <Field label="日期" className="mt-3">
          <DateInput value={day} onChange={setDay} />
        </Field>
      </Dialog>
      <Drawer open={drawer} onClose={() => setDrawer(false)} title="黄梓轩" description="学号 20240307">
        <TextSkeleton lines={12} />
      </Drawer>
      <SidePanel
        about={panel ? '20240307' : undefined}
        onClose={() => setPanel(false)}
        title="学生档案卡片"
        description="只读摘要，完整档案在独立页面查看。"
        footer={
          <Button variant="secondary" block>
            查看完整档案
          </Button>
        }
      >
        <TextSkeleton lines={12} />
      </SidePanel>
    </Group>
  );
}

/**
 * Kept apart from Floating so that its step lives on its own and a change of step does not render
 * the other samples again.
 */
function Wizard() {
  // Null is closed, and any number is both open and the current step. The dialog therefore tests
  // `step !== null`: 0 is a real step, reached by 上一步, and a plain truth test would close the
  // dialog there.
  const [step, setStep] = useState<number | null>(null);
  // The buttons jump to fixed steps: opening sets 1, 上一步 sets 0 and the submit button 2. Only the
  // row of steps follows; the facts in the body stay the same. `step ?? 1` fills in for null while
  // closed and lets 0 through, which `||` would turn into 1.
  return (
    <>
      <Button variant="secondary" onClick={() => setStep(1)}>
        向导
      </Button>
      <Dialog
        open={step !== null}
        onClose={() => setStep(null)}
        width="lg"
        title="管理“初二3班”人员"
        description="导入或补充学生名册。提交前会先检查学号、学生档案与班级关系。"
        subhead={<Steps steps={['选择文件', '智能匹配', '提交成功']} current={step ?? 1} />}
        footer={
          <>
            <Button variant="ghost" className="mr-auto" onClick={() => setStep(0)}>
              上一步
            </Button>
            <Button variant="secondary" onClick={() => setStep(null)}>
              取消
            </Button>
            <Button onClick={() => setStep(2)}>提交 45 名学生</Button>
          </>
        }
      >
        <Facts>
          <Fact label="班级">初二3班</Fact>
          <Fact label="出生日期">2012-03-18</Fact>
        </Facts>
      </Dialog>
    </>
  );
}

/**
 * The segmented control has a constant `value` and an empty handler, so 座位 stays chosen. It is
 * there to show labels made of an icon and a word, which `label` accepts in place of plain text.
 */
function Surfaces() {
  // `as const` keeps the four moods as literal types. Without it `mood` would be a plain string
  // inside `map`, and the compiler could no longer check the names against what Yabao takes.
  return (
    <Group title="纸面与头像">
      <Sheet>
        <SheetHead title="学生考勤记录" kicker="本场点名" count="45 名学生">
          <Segmented
            ariaLabel="点名方式"
            value="seats"
            onChange={() => {}}
            options={[
              {
                value: 'seats',
                label: (
                  <>
                    <LayoutGrid />
                    座位
                  </>
                ),
              },
              {
                value: 'table',
                label: (
                  <>
                    <TableProperties />
                    表格
                  </>
                ),
              },
            ]}
          />
        </SheetHead>
        <SheetPart>
          一张纸里的一格
          <ChevronRight className="inline" />
        </SheetPart>
      </Sheet>
      <Row>
        {(['smile', 'look', 'sleep', 'worry'] as const).map((mood) => (
          <Yabao key={mood} mood={mood} size={56} />
        ))}
      </Row>
    </Group>
  );
}

/**
 * Page frames are shown inside a group here, although each brings its own title and layout. No
 * state is needed: the chosen view reaches the content through HubFrame's child function.
 */
function Pages() {
  // The child function gets the view's `value`, not its label, so the first view reads 视图：unread
  // and not 视图：未读.
  return (
    <Group title="页面" note="多视图的页，带页脚的页">
      <HubFrame
        title="通知"
        views={[
          { value: 'unread', label: '未读' },
          { value: 'all', label: '全部' },
        ]}
      >
        {(view) => <StatusPanel compact title={`视图：${view}`} />}
      </HubFrame>
      <PageShell
        title="考勤设置"
        scope={
          <Field label="班级">
            <Select>
              <option>初二3班</option>
            </Select>
          </Field>
        }
        actions={<Button>保存设置</Button>}
      >
        <Sheet className="p-5">内容</Sheet>
      </PageShell>
    </Group>
  );
}

/**
 * `max-md:px-4` makes up for the padding that Gallery's main element has only from `md` upwards;
 * without it the samples would touch the screen's edge on a phone.
 */
function Group({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  // The note's span is rendered even when no note is given, as in Loading and Surfaces, and is
  // then simply empty.
  return (
    <section className="mb-7 flex flex-col gap-3 border-line-strong border-t pt-4 max-md:px-4">
      <h2 className="font-semibold text-body text-ink">
        {title} <span className="ml-1.5 font-normal text-ink-3 text-note">{note}</span>
      </h2>
      {children}
    </section>
  );
}

/**
 * For samples that keep their natural width and wrap onto a new line when space runs out. Anything
 * that should fill the column goes straight into Group, which stretches its children.
 */
function Row({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-3">{children}</div>;
}

// Runs once when the module loads, outside any component, so neither a new render nor StrictMode's
// repeated effects can start it again. The sample 带提示的字 in Floating is a bare span with
// `data-tooltip` and has no component of its own to show the tip.
startTooltips();
ignoreHeldEnter();
const root = document.getElementById('root');
// getElementById returns null when the page has no such element, and createRoot throws when given
// null. With this check the page just stays empty.
if (root) {
  // The router has to enclose Gallery, since links of react-router throw outside one. No routes
  // are declared, so following a sample's link changes the address while the gallery stays on
  // screen.
  createRoot(root).render(
    <StrictMode>
      <BrowserRouter>
        <Gallery />
      </BrowserRouter>
    </StrictMode>,
  );
}
