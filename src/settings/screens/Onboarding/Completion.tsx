import { Button } from '#core/kit/Button.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { illustrations } from './illustrations.ts';
import type { FirstClassWizard } from './use-first-class.ts';

const { picture, alt, kicker, body } = illustrations.done;

export function Completion({ wizard: { draft, created, leaveFor } }: { wizard: FirstClassWizard }) {
  return (
    <PageShell header={false}>
      <Sheet className="mx-auto grid w-full max-w-224 items-center gap-x-8 gap-y-4 p-5 md:grid-cols-2 md:p-6">
        <div>
          <p className="mb-2 text-ink-3 text-note max-md:hidden">{kicker}</p>
          <img src={picture} alt={alt} className="w-full rounded-sheet object-cover max-md:h-44" />
          <p className="mt-3 text-ink-3 text-small max-md:hidden">{body}</p>
        </div>
        <div>
          <p role="status" className="text-good text-small max-md:hidden">
            {isDemoBuild ? '本地模拟设置已完成' : '班级设置已保存'}
          </p>
          <h1 className="font-semibold text-ink text-page">可以开始使用 Kelvo 了</h1>
          <p className="mt-1">
            {isDemoBuild
              ? '这是本地模拟流程，不会写入真实账户。生产环境会创建班级并可提交 CSV 学生名册。'
              : '班级已写入当前账户。若已提交名册，可在学生与班级中查看真实学生数据。'}
          </p>
          <div className="my-4 border-line border-y py-2">
            <Facts>
              <Fact label="班级">{created?.name}</Fact>
              <Fact label="任教学科">{draft.subject || '稍后补充'}</Fact>
              <Fact label="当前学期">{draft.semester || '稍后补充'}</Fact>
            </Facts>
          </div>
          <Button autoFocus size="lg" block onClick={() => leaveFor('/')}>
            进入工作台
          </Button>
        </div>
      </Sheet>
    </PageShell>
  );
}
