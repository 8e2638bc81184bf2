import './theme.css';
import { Ellipsis, RotateCw, Settings, Trash2 } from 'lucide-react';
import { type ReactNode, StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { BrandMark } from './BrandMark.tsx';
import { Button, IconButton } from './Button.tsx';
import { Checkbox, Radio, Switch } from './Checkbox.tsx';
import { Field } from './Field.tsx';
import { PageHeader } from './PageShell.tsx';
import { Select } from './Select.tsx';
import { Sheet, SheetHead, SheetPart } from './Sheet.tsx';
import { StatusPanel } from './StatusPanel.tsx';
import { Textarea, TextInput } from './TextInput.tsx';
import { Yabao } from './Yabao.tsx';

function Gallery() {
  const [dark, setDark] = useState(new URLSearchParams(window.location.search).has('dark'));
  document.documentElement.classList.toggle('dark', dark);
  return (
    <main className="mx-auto max-w-360 md:p-7">
      <PageHeader
        title={
          <span className="flex items-center gap-2">
            <BrandMark />
            课岚 · 组件总览
          </span>
        }
        description="每个组件的每种状态。"
        actions={
          <Switch checked={dark} onChange={(event) => setDark(event.target.checked)}>
            深色
          </Switch>
        }
      />
      <div className="gap-7 md:columns-2 xl:columns-3">
        <Group title="按钮">
          <Row>
            <Button>保存</Button>
            <Button loading>保存</Button>
            <Button disabled>保存</Button>
          </Row>
          <Row>
            <Button variant="secondary">
              <RotateCw />
              重新加载
            </Button>
            <Button variant="secondary" disabled>
              重新加载
            </Button>
            <Button variant="ghost">取消</Button>
            <IconButton variant="secondary" label="更多">
              <Ellipsis />
            </IconButton>
            <IconButton label="设置">
              <Settings />
            </IconButton>
          </Row>
          <Row>
            <Button variant="danger">
              <Trash2 />
              移入回收站
            </Button>
            <Button variant="danger" data-armed="">
              确认移入回收站？
            </Button>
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
        <Group title="选择">
          <Row>
            <Checkbox defaultChecked>全选</Checkbox>
            <Checkbox>未选</Checkbox>
            <Checkbox indeterminate>部分</Checkbox>
            <Radio name="week" defaultChecked>
              单周
            </Radio>
            <Radio name="week">双周</Radio>
          </Row>
          <Row>
            <Switch defaultChecked>显示周六</Switch>
            <Switch>显示周日</Switch>
            <Switch disabled>停用</Switch>
            <Checkbox disabled>停用</Checkbox>
          </Row>
        </Group>
        <Group title="输入">
          <div className="grid grid-cols-2 gap-x-3 gap-y-3">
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
              <Textarea defaultValue="上午请假，家长已来电" />
            </Field>
            <Field label="切换班级">
              <Select>
                <option>初二3班</option>
                <option>初二5班</option>
              </Select>
            </Field>
          </div>
        </Group>
        <Group title="状态面板">
          <StatusPanel
            illustration={<Yabao mood="sleep" />}
            title="还没有学生，快来添加吧！"
            description="导入学生名单，即刻开始考勤、作业与成长管理。"
            action={
              <>
                <Button>导入名册</Button>
                <Button variant="secondary">手动添加</Button>
              </>
            }
          />
          <StatusPanel title="暂无记录" description="登记后显示在这里。" />
          {(['error', 'permission', 'conflict', 'loading', 'success'] as const).map((tone) => (
            <StatusPanel
              key={tone}
              tone={tone}
              compact
              title="服务暂时不可用"
              description="暂时无法连接考勤服务，请检查网络后重试。"
              action={
                <Button variant="secondary" size="sm">
                  重新加载
                </Button>
              }
            />
          ))}
        </Group>
        <Group title="纸面">
          <Sheet>
            <SheetHead title="学生名册" count="45 名学生">
              <Button variant="secondary">导出</Button>
            </SheetHead>
            <SheetPart>内容</SheetPart>
          </Sheet>
        </Group>
      </div>
    </main>
  );
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="mb-7 flex break-inside-avoid flex-col gap-3 border-line-strong border-t pt-4">
      <h2 className="font-semibold text-ink text-body">{title}</h2>
      {children}
    </section>
  );
}

function Row({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-3">{children}</div>;
}

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <StrictMode>
      <Gallery />
    </StrictMode>,
  );
}
