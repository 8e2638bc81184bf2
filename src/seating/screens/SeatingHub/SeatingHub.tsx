/*
 * Picks the seating tool from the address and shows it below a header with a switch between the
 * views. The address is the only record of the choice: show writes it, and the next render reads
 * it back. The tools are loaded when first needed, with a spinner meanwhile.
 */
import { Suspense, useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { lazy } from '#core/lazy.tsx';
import { mayLeavePage } from '#core/page/unsaved-work.ts';

/**
 * The loader is given the component itself, picked by name from the module.
 */
const SeatingPage = lazy(async () => (await import('./page/SeatingPage.tsx')).SeatingPage);
const TeachingGroupsPrototype = lazy(
  async () => (await import('./panel/TeachingGroupsPrototype.tsx')).TeachingGroupsPrototype,
);

const CHART = {
  title: '座位表',
  description: '座位表统一入口，排座规则、布局调整与座位快照在同一流程内完成。',
};

const views = [
  { value: 'chart', label: '座位表', ...CHART },
  {
    value: 'groups',
    label: '分组座位',
    title: '分组座位',
    description: '设置每组容量与组形态，自动生成围块、整行或整列的均匀分组座位。',
  },
  {
    value: 'function-room',
    label: '功能室座位表',
    title: '功能室座位表',
    description: '按功能室真实桌型搭建布局，支持六边形、八边形、双人桌与单人桌混排。',
  },
  { value: 'teaching-groups', label: '教学小组', ...CHART },
] as const;
type View = (typeof views)[number]['value'];

/** Every tool for seats under one address; `?view=` says which. */
export default function SeatingHub() {
  const [query, setQuery] = useSearchParams();
  const asked = query.get('view');
  // A missing or unknown name falls back to the first view, so the chart must stay first in the
  // list.
  const { value: view, title, description } = views.find(({ value }) => value === asked) ?? views[0];

  function show(next: View) {
    // Asked before the address changes, so a refusal leaves view and address as they were.
    if (!mayLeavePage()) return;
    // A copy, so other parameters of the address survive the switch. The chart is the default and
    // is written as no `view` at all.
    const address = new URLSearchParams(query);
    if (next === 'chart') address.delete('view');
    else address.set('view', next);
    setQuery(address, { replace: true });
  }

  // Older links name the chart so.
  useEffect(() => {
    // Without this test each change of the query would write the address again. The chart already
    // shows in the meantime, since 'plan' is not among the views.
    if (asked !== 'plan') return;
    const address = new URLSearchParams(query);
    address.delete('view');
    setQuery(address, { replace: true });
  }, [asked, query, setQuery]);

  // Three of the views are one SeatingPage with another `mode`, so React keeps that component
  // mounted when switching among them.
  return (
    <PageShell
      header={
        <PageHeader
          title={title}
          description={description}
          actions={<Segmented options={views} value={view} onChange={show} ariaLabel="座位管理视图" />}
        />
      }
    >
      <Suspense
        fallback={
          <p role="status" className="flex items-center justify-center gap-2 py-12 text-ink-3">
            <Spinner />
            正在加载模块…
          </p>
        }
      >
        {view === 'teaching-groups' ? (
          <TeachingGroupsPrototype />
        ) : (
          <SeatingPage mode={view === 'groups' ? 'grouped' : view} />
        )}
      </Suspense>
    </PageShell>
  );
}
