/*
 * Shows a static introduction for signed-in visitors: three steps beside a drawing, then links to
 * search for a school circle or to create one. It holds no state and sends no request itself; the
 * steps come from a constant list.
 */
import { Clock, Search, ShieldCheck } from 'lucide-react';
import { Link } from 'react-router';
import { buttonLook } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { SignedInOnly } from '../../parts/SignedInOnly.tsx';
import { CircleDrawing } from './CircleDrawing.tsx';

/**
 * The order here is the order of the numbered list on the page. Titles also serve as React keys,
 * so they must stay distinct.
 */
const STEPS = [
  { icon: Search, title: '先找到已有学校圈', text: '按学校名称和地区查找，优先加入现有圈子，避免重复创建。' },
  { icon: Clock, title: '申请后等待审批', text: '提交加入申请后，由圈主或管理员审核；申请状态会显示在圈子详情中。' },
  { icon: ShieldCheck, title: '成员由管理员维护', text: '圈主和管理员可以审批申请、调整成员角色并移除成员。' },
];

/** What a circle is, and to look for one before founding another. */
export default function SchoolStart() {
  // The link to the search has the primary look and comes first, the one for creating is
  // secondary, in keeping with the order of the steps. In the list, `icon` is renamed to `Icon`
  // because JSX takes a lower-case tag for an HTML element. On large screens the second column is
  // 420 pixels wide, the width of the drawing's view box.
  return (
    <SignedInOnly path="/community/start" reason="开启学校圈需要登录课岚网账号">
      <PageShell title="开启学校圈" description="先查找学校是否已有圈子，再申请加入；没有找到时再创建。">
        <Sheet className="grid lg:grid-cols-[1fr_420px]">
          <ol className="grid divide-y divide-line lg:auto-rows-fr">
            {STEPS.map(({ icon: Icon, title, text }) => (
              <li key={title} className="flex gap-4 px-5 py-5 max-md:px-4 lg:items-center">
                <span className="grid size-10 shrink-0 place-items-center rounded-control bg-sunken text-nav-ink">
                  <Icon className="size-5" />
                </span>
                <div>
                  <h2 className="font-semibold text-ink text-lead">{title}</h2>
                  <p className="text-body">{text}</p>
                </div>
              </li>
            ))}
          </ol>
          <CircleDrawing />
        </Sheet>
        <div className="flex flex-wrap gap-2 max-md:flex-col max-md:px-4 max-md:py-2">
          <Link to="/community/friends" className={buttonLook('primary', 'lg')}>
            查找已有学校圈
          </Link>
          <Link to="/community/create" className={buttonLook('secondary', 'lg')}>
            没有找到？创建学校圈
          </Link>
        </div>
        <p className="text-ink-3 text-note max-md:px-4">
          当前开放创建、搜索、加入申请、审批和成员管理；加入后，在圈子页面的“资源共享”中分享和下载资料。
        </p>
      </PageShell>
    </SignedInOnly>
  );
}
