/*
 * Shows an "in development" panel for whatever route it is mounted on. The path gives both the
 * title, through the route registry, and the text, with general wording for paths without their
 * own.
 */
import { Construction } from 'lucide-react';
import { useLocation } from 'react-router';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { findRouteByPath } from '#core/registries/routes.ts';

/**
 * Keys are compared with the whole pathname, so `/affairs/scan/` with a closing slash gets the
 * general text.
 */
const descriptions = new Map([['/affairs/scan', '扫描收集：规划支持扫码签到、扫码收集作业 / 问卷，当前为占位入口。']]);

/** Keeps the place of a feature that is announced and not built. */
export default function FeaturePlaceholderPage() {
  const { pathname } = useLocation();
  const title = findRouteByPath(pathname)?.label ?? '功能';
  return (
    <PageShell title={title} description="功能占位">
      <StatusPanel
        illustration={<Construction aria-hidden="true" className="size-6 text-warn" />}
        title="开发中"
        description={
          <>
            {descriptions.get(pathname) ?? '该功能正在建设中，后续版本开放。'}
            <br />
            菜单已按新的导航结构预留，后续实现完成后无需调整入口位置。
          </>
        }
      />
    </PageShell>
  );
}
