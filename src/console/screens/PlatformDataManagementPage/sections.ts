import { RouteRegistry } from '#core/registries/routes.ts';

export interface SectionTab {
  id: string;
  label: string;
  /** Why there is nothing to see yet. */
  pending?: string;
}

/** The data sections that group several analyses; their first tab is the usual one. */
export const SECTION_TABS: Record<string, readonly SectionTab[]> = {
  platform: [
    { id: 'core', label: '核心数据' },
    { id: 'industry', label: '行业对比', pending: '行业基准数据待接入，暂不提供行业排名或对比结论。' },
    { id: 'realtime', label: '实时数据' },
    { id: 'visits', label: '访问分析' },
    { id: 'retention', label: '留存分析' },
    { id: 'pages', label: '页面分析' },
    { id: 'transactions', label: '交易分析' },
    { id: 'anomalies', label: '异动分析', pending: '指标变化、异常阈值与历史对比待接入。' },
    { id: 'directory', label: '用户目录' },
  ],
  audience: [
    { id: 'basic', label: '基础画像' },
    { id: 'tags', label: '标签分析' },
    { id: 'segments', label: '人群分析' },
  ],
  behavior: [
    { id: 'models', label: '分析模型' },
    { id: 'presets', label: '预置分析' },
  ],
};

export const BEHAVIOR_MODELS: readonly SectionTab[] = [
  { id: 'events', label: '事件分析' },
  { id: 'funnel', label: '漏斗分析' },
  { id: 'path', label: '路径分析' },
  { id: 'retention', label: '留存分析' },
];

const PREFIX = 'platform.data.';
const DASHBOARD = 'dashboard';

/** The section that an address names, with its route; `isOld`: the address is one of before and leads on. */
export function sectionAt(routeId: string | undefined, parameters: URLSearchParams) {
  const isOld = routeId === 'platform.growth';
  const named = isOld ? (parameters.get('section') ?? DASHBOARD) : (routeId?.replace(PREFIX, '') ?? DASHBOARD);
  const route = RouteRegistry.get(PREFIX + named) ?? RouteRegistry.get(PREFIX + DASHBOARD);
  return route && { route, section: route.id.replace(PREFIX, ''), isOld };
}

/** What a grouped section shows by `?tab=` and `?model=`. `panel` names it in the table of panels. */
export function placeIn(section: string, parameters: URLSearchParams) {
  const find = (entries: readonly SectionTab[], name: string) =>
    entries.find(({ id }) => id === parameters.get(name)) ?? (entries[0] as SectionTab);
  const tab = find(SECTION_TABS[section] ?? [], 'tab');
  if (tab?.id !== 'models') return { tab, model: null, panel: `${section}/${tab?.id}` };
  const model = find(BEHAVIOR_MODELS, 'model');
  return { tab, model, panel: `${section}/models-${model.id}` };
}

/** Where the growth overview leads for one of its views. */
export const pathOfView = (view: string) => (view === 'locations' ? '/admin/audience' : '/admin/platform-data');

/** The present address with another tab or model; what a panel keeps in its query stays. */
export function withChoice(parameters: URLSearchParams, choice: { tab: string } | { model: string }): string {
  const next = new URLSearchParams(parameters);
  if ('tab' in choice) next.delete('model');
  for (const [name, value] of Object.entries(choice)) next.set(name, value);
  return `?${next}`;
}
