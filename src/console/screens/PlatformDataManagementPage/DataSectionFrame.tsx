/*
 * Lays out a section that groups several analyses: a row of tabs, under one tab a second row of
 * models, and the chosen panel below. The address is the only state: placeIn reads the choice from
 * the query, the links built with withChoice write it, and following one renders the frame anew. A
 * place without a panel gets a placeholder, and the hints around it change accordingly.
 */
import { CalendarRange, ChartNoAxesCombined, Info } from 'lucide-react';
import type { ReactElement } from 'react';
import { Link, useSearchParams } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { BEHAVIOR_MODELS, placeIn, SECTION_TABS, type SectionTab, withChoice } from './sections.ts';

/** A section of several analyses, chosen in the address: every view can be linked. */
export function DataSectionFrame({
  section,
  title,
  panels,
}: {
  section: string;
  title: string;
  /**
   * Keyed by place, such as platform/core or behavior/models-path.
   */
  panels: Record<string, ReactElement>;
}) {
  const [parameters] = useSearchParams();
  // Names that are unknown or absent fall back to the first entry, so the frame has a tab to mark
  // as current. For the behavior section with model=funnel and no tab, the place is
  // behavior/models-funnel.
  const { tab, model, panel: place } = placeIn(section, parameters);
  // The type promises an element for every key, yet a place that is not open has none. The checks
  // below rely on getting undefined here.
  const panel = panels[place];

  // The key on the panel's wrapper makes each place mount afresh. Some tabs share one and the same
  // element, as platform/visits and platform/pages do, and without the key React would carry the
  // state of one over to the other. The placeholder prefers the model to the tab, so its heading
  // names the narrower choice.
  return (
    <PageShell
      header={
        <PageHeader
          title={title}
          actions={
            panel || section === 'behavior' ? null : (
              <StatusBadge>
                <CalendarRange aria-hidden="true" className="mr-1 size-3" />
                分析日期筛选 · 待接入
              </StatusBadge>
            )
          }
        />
      }
    >
      <div className="flex flex-wrap items-center gap-x-6 border-line border-b">
        <Choices
          name={`${title}子页面`}
          choices={SECTION_TABS[section] ?? []}
          current={tab.id}
          linkOf={(id) => withChoice(parameters, { tab: id })}
        />
        <p className="ml-auto flex items-center gap-1.5 py-1.5 text-ink-3 text-note max-md:px-4 [&>svg]:size-3.5">
          <Info aria-hidden="true" />
          {panel
            ? '以下为已接入数据，统计口径与时间范围以各区域说明为准。'
            : '本页先提供分析结构，标注“待接入”的指标尚未采集。'}
        </p>
      </div>
      {model ? (
        <Choices
          name="行为分析模型"
          choices={BEHAVIOR_MODELS}
          current={model.id}
          linkOf={(id) => withChoice(parameters, { model: id })}
          arePills
        />
      ) : null}
      {/* A panel's own heading stands below that of the section. */}
      <div key={place} className="[&_h1]:text-dialog">
        {panel ?? <Placeholder {...(model ?? tab)} />}
      </div>
    </PageShell>
  );
}

/** Links that look like tabs, or below those like chips. */
function Choices({
  name,
  choices,
  current,
  linkOf,
  arePills = false,
}: {
  name: string;
  choices: readonly SectionTab[];
  current: string;
  /**
   * Gives the address for an id. It builds on the present query, so what a panel keeps there
   * survives a change of tab.
   */
  linkOf: (id: string) => string;
  arePills?: boolean;
}) {
  // The current link is marked by aria-current, and the styles hang on the presence of that
  // attribute. That is why the others get undefined, which leaves it out: with false, React would
  // write the attribute and every link would look chosen.
  return (
    <nav aria-label={name} className={classNames('flex overflow-x-auto max-md:px-4', arePills ? 'gap-2' : 'gap-6')}>
      {choices.map(({ id, label }) => (
        <Link
          key={id}
          to={linkOf(id)}
          aria-current={id === current ? 'page' : undefined}
          className={classNames(
            'flex shrink-0 items-center text-ink-2 transition-colors hover:text-ink focus-visible:-outline-offset-2 aria-[current]:font-semibold',
            arePills
              ? 'h-small rounded-full border border-line-strong px-3 text-small aria-[current]:border-primary aria-[current]:bg-primary-soft aria-[current]:text-primary'
              : 'h-10 border-transparent border-b-2 pt-0.5 aria-[current]:border-primary aria-[current]:text-ink max-md:h-11',
          )}
        >
          {label}
        </Link>
      ))}
    </nav>
  );
}

/**
 * The default wording serves entries that give no reason of their own for being empty.
 */
function Placeholder({ label, pending = '这项分析即将开放。' }: SectionTab) {
  return (
    <Sheet>
      <SheetHead title={label} />
      <SheetPart>
        <div className="flex flex-col items-center gap-2 rounded-sheet border border-line-strong border-dashed px-6 py-10 text-center text-small">
          <ChartNoAxesCombined aria-hidden="true" className="size-6 text-ink-3 opacity-60" />
          {pending}
        </div>
      </SheetPart>
    </Sheet>
  );
}
