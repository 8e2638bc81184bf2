import { ArrowLeft, ChevronRight, Menu } from 'lucide-react';
import { useState } from 'react';
import { Link, Outlet, useLocation, useNavigate } from 'react-router';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { IconButton } from '#core/kit/Button.tsx';
import { ErrorBoundary } from '#core/kit/ErrorBoundary.tsx';
import { RouteRegistry } from '#core/routes.ts';
import { useSession } from '#core/session/session.ts';
import { YabaoAssistantMount } from '#shell/assistant/YabaoAssistantMount.tsx';
import { Brand } from '#shell/frame/Brand.tsx';
import { MobileDrawer } from '#shell/frame/MobileDrawer.tsx';
import { ReturnToRedirect } from '#shell/ReturnToRedirect.tsx';
import { FeatureSearch } from '#shell/search/FeatureSearch.tsx';
import { SchoolAdminNav } from './SchoolAdminNav.tsx';
import { schoolAdminSearchEntries } from './school-search-entries.ts';

const SUBTITLE = '学校管理后台';

/** The frame of a school's console. Signed-out visitors are sent to the start. */
export default function SchoolAdminShell() {
  const { session, preview } = useSession();
  const { pathname, search } = useLocation();
  return session || preview ? <Shell /> : <ReturnToRedirect returnTo={pathname + search} />;
}

function Shell() {
  const { preview, schoolContext } = useSession();
  const { pathname } = useLocation();
  const [isDrawerOpen, setDrawerOpen] = useState(false);
  const canManage = preview || Boolean(schoolContext?.capabilities?.includes('school.manage'));
  const schoolName = preview ? '开发预览学校' : schoolContext?.organization.name || '当前学校';
  const label = RouteRegistry.all.find(({ path }) => path === pathname)?.label ?? '管理后台';

  return (
    <div>
      <aside className="fixed inset-y-0 left-0 z-30 flex w-64 flex-col border-line border-r bg-canvas max-lg:hidden">
        <div className="flex h-17 shrink-0 items-center px-5">
          <Brand subtitle={SUBTITLE} />
        </div>
        <div className="mx-5 border-line-strong border-y border-dashed py-2.5">
          <p className="truncate font-semibold text-ink">{schoolName}</p>
          <p className="text-ink-3 text-note">{canManage ? '学校管理员' : '只读通讯录'}</p>
        </div>
        <div className="min-h-0 flex-1 overflow-y-auto px-3 pb-4">
          <SchoolAdminNav canManage={canManage} />
        </div>
        <div className="px-3 pb-3">
          <BackToWorkbench />
        </div>
      </aside>

      <div className="min-h-dvh lg:pl-64">
        <TopBar schoolName={schoolName} canManage={canManage} onOpenDrawer={() => setDrawerOpen(true)} />
        <main
          data-page-shell="school-admin"
          className="relative mr-(--side-panel) px-6 pt-5 pb-22 max-md:px-0 max-md:pt-3"
        >
          <nav aria-label="当前位置" className="mb-4 flex h-6 items-center gap-1.5 text-small max-md:mb-2 max-md:px-4">
            学校管理
            <ChevronRight aria-hidden="true" className="size-3.5 text-ink-3" />
            <span aria-current="page" className="text-ink">
              {label}
            </span>
          </nav>
          <ErrorBoundary
            key={pathname}
            title="学校管理页面出现异常"
            description="请重新加载；其他管理模块仍可从左侧导航进入。"
          >
            <Outlet />
          </ErrorBoundary>
        </main>
      </div>

      {isDrawerOpen ? (
        <MobileDrawer
          label="学校管理导航"
          closeLabel="关闭学校管理导航"
          subtitle={SUBTITLE}
          onClose={() => setDrawerOpen(false)}
          foot={<BackToWorkbench onNavigate={() => setDrawerOpen(false)} />}
        >
          <SchoolAdminNav canManage={canManage} onNavigate={() => setDrawerOpen(false)} />
        </MobileDrawer>
      ) : null}
      <YabaoAssistantMount />
    </div>
  );
}

function BackToWorkbench({ onNavigate }: { onNavigate?: () => void }) {
  return (
    <Link
      to="/"
      onClick={onNavigate}
      className="flex h-9 items-center gap-2.5 rounded-control px-2.5 text-ink-2 transition-colors hover:bg-sunken hover:text-ink max-lg:h-11"
    >
      <ArrowLeft aria-hidden="true" />
      返回教学工作台
    </Link>
  );
}

function TopBar({
  schoolName,
  canManage,
  onOpenDrawer,
}: {
  schoolName: string;
  canManage: boolean;
  onOpenDrawer: () => void;
}) {
  const { session } = useSession();
  const navigate = useNavigate();
  const name = session?.displayName?.trim() || session?.accountLabel || session?.email || '学校成员';
  return (
    <header className="sticky top-0 z-20 flex h-(--top-bar) items-center gap-4 border-line border-b bg-canvas px-6 max-md:px-2">
      <IconButton label="打开学校管理导航" data-opens-drawer onClick={onOpenDrawer} className="lg:hidden">
        <Menu className="size-5" />
      </IconButton>
      <div className="min-w-0 md:hidden">
        <p className="truncate font-semibold text-ink">{schoolName}</p>
        <p className="text-ink-3 text-note">学校管理</p>
      </div>
      <FeatureSearch
        routes={schoolAdminSearchEntries}
        placeholder="搜索功能或成员"
        className="w-full max-w-112 max-md:hidden"
        onNoMatch={(text) => navigate(`/school/directory/members?q=${encodeURIComponent(text)}`)}
      />
      <div className="ml-auto min-w-0 text-right max-sm:hidden">
        <p className="truncate text-ink text-small">{name}</p>
        <p className="text-ink-3 text-note">{canManage ? '学校管理员' : '学校成员'}</p>
      </div>
      {session?.avatarUrl ? (
        <AvatarImage src={session.avatarUrl} fallback={name[0]} alt="" className="size-9 max-sm:ml-auto" />
      ) : (
        <span
          aria-hidden="true"
          className="grid size-9 shrink-0 place-items-center rounded-full bg-primary-soft font-semibold text-primary max-sm:ml-auto"
        >
          {[...name][0]?.toUpperCase()}
        </span>
      )}
    </header>
  );
}
