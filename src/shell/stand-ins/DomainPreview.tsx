import { useEffect, useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel, type StatusPanelTone } from '#core/kit/StatusPanel.tsx';
import { DomainRegistry } from '#core/registries/domains.ts';
import { findRouteByPath, RouteRegistry, type RouteStatus, routeStatusLabel } from '#core/registries/routes.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { matchingRecords } from './matching-records.ts';
import type { PreviewFixture } from './preview-fixtures.ts';
import { routePreviewNotes } from './preview-notes.ts';

/** Stands in for a page that doesn't exist yet. It reads nothing from the service and can't write. */
export default function DomainPreview({ routeId }: { routeId?: string }) {
  const { pathname } = useLocation();
  const [parameters] = useSearchParams();
  const route = routeId ? RouteRegistry.get(routeId) : findRouteByPath(pathname);
  const domain = route && DomainRegistry.get(route.domainId);
  const status = previewedStatus(route?.status);
  const fixture = usePreviewFixture(route?.id);
  const state = parameters.get('state') ?? '';
  const sample = Object.hasOwn(sampleStates, state) ? sampleStates[state] : undefined;

  return (
    <PageShell
      header={
        <PageHeader
          title={route?.label ?? '尚未接入的页面'}
          description={
            (route && routePreviewNotes[route.id]) ?? '该页面已保留正式结构，验证业务流程后再接入真实写入路径。'
          }
          actions={
            <p className="flex items-center gap-2 text-ink-3 text-small">
              {domain?.label ?? '功能预览'}
              <StatusBadge tone={status === 'PLACEHOLDER' ? 'muted' : 'warning'}>
                {routeStatusLabel(status)}
              </StatusBadge>
            </p>
          }
        />
      }
    >
      {sample ? (
        <StatusPanel {...sample} />
      ) : status === 'PLACEHOLDER' || !route || !fixture ? (
        <StatusPanel
          title={status === 'PLACEHOLDER' ? '功能入口已保留' : '当前为只读流程样品'}
          description="此页面无法取得写入客户端；所有新增、修改、提交和删除请求都会被运行时守卫拦截。"
        />
      ) : (
        <PreviewSample key={route.id} label={route.label} fixture={fixture} />
      )}
    </PageShell>
  );
}

/** A route may count as open before its page exists; to say so here would be a lie. */
function previewedStatus(status: RouteStatus = 'PLACEHOLDER'): RouteStatus {
  return status === 'LIVE' || status === 'BETA' ? 'PREVIEW' : status;
}

function usePreviewFixture(routeId: string | undefined): PreviewFixture | undefined {
  const [loaded, setLoaded] = useState<{ routeId: string; fixture?: PreviewFixture }>();
  useEffect(() => {
    if (!isDemoBuild || !routeId) return;
    let left = false;
    void import('./preview-fixtures.ts').then(({ previewFixtures }) => {
      if (!left) setLoaded({ routeId, fixture: previewFixtures[routeId] });
    });
    return () => {
      left = true;
    };
  }, [routeId]);
  return loaded?.routeId === routeId ? loaded?.fixture : undefined;
}

function PreviewSample({ label, fixture }: { label: string; fixture: PreviewFixture }) {
  const [query, setQuery] = useState('');
  const records = matchingRecords(fixture.records, query);
  return (
    <>
      <Sheet aria-label="预览指标" className="grid grid-cols-3 divide-x divide-dashed divide-line-strong">
        {fixture.metrics.map((metric) => (
          <p key={metric.label} className="px-4 py-3 text-small">
            {metric.label}
            <strong className="block font-semibold text-figure text-ink">{metric.value}</strong>
          </p>
        ))}
      </Sheet>
      <Sheet aria-label={`${label}流程样品`}>
        <SheetHead title={`${label}流程样品`}>
          <SearchBox value={query} onChange={setQuery} placeholder={fixture.searchPlaceholder} className="w-60" />
        </SheetHead>
        {records.map((record) => (
          <SheetPart key={record.id} className="flex items-center justify-between gap-3">
            <div className="min-w-0">
              <p className="font-semibold text-ink">{record.title}</p>
              <p className="text-note">{record.meta}</p>
            </div>
            <StatusBadge tone={record.tone}>{record.status}</StatusBadge>
          </SheetPart>
        ))}
        {records.length === 0 ? (
          <SheetPart>
            <StatusPanel compact title="没有匹配的记录" description="换一个关键词继续查找。" />
          </SheetPart>
        ) : null}
      </Sheet>
      <p className="text-ink-3 text-note max-md:px-4">当前数据来自预览夹具，只用于验证信息结构和操作顺序。</p>
    </>
  );
}

const sampleStates: Record<string, { tone: StatusPanelTone; title: string; description: string }> = {
  loading: {
    tone: 'loading',
    title: '正在准备页面数据',
    description: '页面结构保持稳定，数据读取完成后自动更新。',
  },
  empty: { tone: 'empty', title: '这里还没有记录', description: '真实功能接入后，首次使用会从这个空状态开始。' },
  error: { tone: 'error', title: '暂时无法读取数据', description: '请稍后重试；预览页面不会因此发送任何写请求。' },
  forbidden: {
    tone: 'permission',
    title: '当前工作身份无权查看',
    description: '切换工作身份后，系统会重新读取服务端授权范围。',
  },
  success: {
    tone: 'success',
    title: '操作已经完成',
    description: '这是统一成功反馈样式，预览模式不会写入真实业务数据。',
  },
};
