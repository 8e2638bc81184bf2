/*
 * Admits visitors with a session, or anyone in a demo build, and redirects the others along with
 * the address they wanted. Inside, it fills the console frame with the school's name, the
 * navigation, a search and a trail that names the current page. Whether the visitor administers
 * the school is worked out once and steers both the navigation and the role texts.
 */
import { ChevronRight } from 'lucide-react';
import { useLocation, useNavigate } from 'react-router';
import { RouteRegistry } from '#core/registries/routes.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { administersSchool, useSession } from '#core/session/session.ts';
import { YabaoAssistantMount } from '#shell/assistant/YabaoAssistantMount.tsx';
import { ConsoleFrame } from '#shell/frame/ConsoleFrame.tsx';
import { ReturnToRedirect } from '#shell/ReturnToRedirect.tsx';
import { FeatureSearch } from '#shell/search/FeatureSearch.tsx';
import { SchoolAdminNav } from './SchoolAdminNav.tsx';
import { schoolAdminSearchEntries } from './school-search-entries.ts';

/** The frame of a school's console. Signed-out visitors are sent to the start. */
export default function SchoolAdminShell() {
  const { session } = useSession();
  // The query string is kept too, so a visitor returning to a member search finds its q intact.
  const { pathname, search } = useLocation();
  return session || isDemoBuild ? <Shell /> : <ReturnToRedirect returnTo={pathname + search} />;
}

/**
 * A component of its own, so its hooks run only for those admitted.
 */
function Shell() {
  const session = useSession();
  const { schoolContext } = session;
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const canManage = isDemoBuild || administersSchool(session);
  // Uses || so that an empty name, too, gives way to the general one.
  const schoolName = isDemoBuild ? '开发预览学校' : schoolContext?.organization.name || '当前学校';
  // Compares whole paths: a route registered as /a/:id does not equal /a/7, and the trail then
  // shows the general label.
  const label = RouteRegistry.all.find(({ path }) => path === pathname)?.label ?? '管理后台';

  // A search without a match goes on to the member directory. The text is encoded, so 'a&b'
  // arrives as one q and does not start a second parameter.
  return (
    <>
      <ConsoleFrame
        shell="school-admin"
        navigationName="学校管理导航"
        subtitle="学校管理后台"
        owner={
          <div className="mx-5 border-line-strong border-y border-dashed py-2.5">
            <p className="truncate font-semibold text-ink">{schoolName}</p>
            <p className="text-ink-3 text-note">{canManage ? '学校管理员' : '只读通讯录'}</p>
          </div>
        }
        navigation={(onNavigate) => <SchoolAdminNav canManage={canManage} onNavigate={onNavigate} />}
        phoneTitle={[schoolName, '学校管理']}
        search={
          <FeatureSearch
            routes={schoolAdminSearchEntries}
            placeholder="搜索功能或成员"
            className="w-full max-w-112 max-md:hidden"
            onNoMatch={(text) => navigate(`/school/directory/members?q=${encodeURIComponent(text)}`)}
          />
        }
        memberNote={canManage ? '学校管理员' : '学校成员'}
        nameless="学校成员"
        trail={
          <>
            学校管理
            <ChevronRight aria-hidden="true" className="size-3.5 text-ink-3" />
            <span aria-current="page" className="text-ink">
              {label}
            </span>
          </>
        }
        failure={{ title: '学校管理页面出现异常', description: '请重新加载；其他管理模块仍可从左侧导航进入。' }}
      />
      <YabaoAssistantMount />
    </>
  );
}
