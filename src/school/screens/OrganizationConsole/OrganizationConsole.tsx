/*
 * Loads the console's data once and hands it to whichever section is on show, so the sections work
 * on one shared state. The section comes from the prop or else from the address, and the search
 * from the address when embedded or from the header's box when alone. Unit editing is held here as
 * well, above both sections that use it. Embedded, the bare content is returned; alone, a header
 * and a navigation are put around it.
 */
import { ChevronDown, ChevronRight, RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageHeader } from '#core/kit/PageShell.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { PageMessage } from '../../parts/PageMessage.tsx';
import { Classes } from './Classes.tsx';
import { Members } from './Members.tsx';
import { Overview } from './Overview.tsx';
import { Security } from './Security.tsx';
import { CONSOLE_SECTIONS, type ConsoleSection, sectionOf } from './sections.ts';
import { Departments } from './units/Departments.tsx';
import { Permissions } from './units/Permissions.tsx';
import { useUnitEditor } from './units/use-unit-editor.ts';
import { type Console, useConsole } from './use-console.ts';

/**
 * A school's own records. Embedded it shows the section that it is given; alone it has a navigation of its own, and the
 * section stands in the address as `?view=`.
 */
export function OrganizationConsole({
  section: givenSection,
  embedded = false,
}: {
  section?: ConsoleSection;
  embedded?: boolean;
}) {
  const [parameters, setParameters] = useSearchParams();
  // Hides the global console within this component, so console.log can't be called here.
  const console = useConsole();
  // Departments and Permissions both receive this object. Held in either of them, it would be lost
  // when that section unmounts.
  const units = useUnitEditor(console);
  const askedSearch = parameters.get('q') ?? '';
  // Alone, the search starts empty and ignores `?q=`; it is kept here, so it survives a change of
  // section.
  const [search, setSearch] = useState(embedded ? askedSearch : '');
  useEffect(() => {
    // The initial state is read on the first render only. Without this an embedded list would keep
    // the old search when `?q=` changes.
    if (embedded) setSearch(askedSearch);
  }, [embedded, askedSearch]);
  // A given section wins over the address, so `?view=` counts only when the prop is left out.
  const section = givenSection ?? sectionOf(parameters.get('view'));

  function show(next: ConsoleSection) {
    // Clears the chosen unit first, so that its details don't reappear in the next section that
    // shows units.
    units.choose(null);
    // The new parameters replace the whole query, and replace: true adds no step to the browser's
    // history. The overview is the default and needs no parameter: choosing it leaves an empty
    // query, choosing members gives `?view=members`.
    if (!embedded) setParameters(next === 'overview' ? {} : { view: next }, { replace: true });
  }

  const { organization, message } = console;
  const content = (
    <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
      {isDemoBuild ? (
        <Note>开发预览：组织单元和上下文使用模拟数据，生产页只显示服务端授权范围。</Note>
      ) : organization ? null : (
        <Note>当前账户尚未返回组织上下文，页面保持只读。</Note>
      )}
      <PageMessage besidePath={embedded}>{message}</PageMessage>
      {section === 'overview' && <Overview console={console} embedded={embedded} />}
      {section === 'members' && <Members console={console} search={search} />}
      {section === 'departments' && <Departments console={console} units={units} />}
      {section === 'classes' && <Classes console={console} />}
      {section === 'permissions' && <Permissions console={console} units={units} />}
      {section === 'security' && <Security console={console} />}
    </div>
  );
  if (embedded) return content;
  return (
    <>
      <ConsoleHeader console={console} search={search} isSaving={units.isSaving} onSearch={setSearch} />
      <div className="grid gap-5 md:grid-cols-[10rem_minmax(0,1fr)] max-md:gap-2">
        <ConsoleNav section={section} onShow={show} />
        {content}
      </div>
    </>
  );
}

function Note({ children }: { children: string }) {
  return <p className="text-small max-md:px-4">{children}</p>;
}

/**
 * Refreshing is blocked during a unit save as well as during loading, so a reload isn't started
 * from here while a change is under way.
 */
function ConsoleHeader({
  console: { organization, canManage, members, isLoading, reload },
  search,
  isSaving,
  onSearch,
}: {
  console: Console;
  search: string;
  isSaving: boolean;
  onSearch: (text: string) => void;
}) {
  // Tested in this order, so a demo build shows a dash even while members load. With 12 active
  // teachers the description reads 成员 12 人.
  const count = isDemoBuild ? '—' : members.isLoading ? '…' : members.activeTeacherCount;
  return (
    <PageHeader
      title={isDemoBuild ? '青禾实验学校（预览）' : organization?.name || '尚未加入组织'}
      description={canManage || isDemoBuild ? `成员 ${count} 人` : '教师角色'}
      actions={
        <>
          <SearchBox value={search} onChange={onSearch} placeholder="搜索成员姓名/邮箱…" />
          <Button
            variant="secondary"
            aria-label="刷新组织数据"
            disabled={isLoading || isSaving}
            onClick={() => void reload()}
          >
            <RefreshCw className={classNames(isLoading && 'animate-spin')} />
            刷新
          </Button>
        </>
      }
    />
  );
}

/**
 * The highlight depends on aria-current being present, whatever its value. That is why entries
 * pass undefined when not current: React would write false out as an attribute and light up every
 * entry.
 */
const navLook =
  'flex h-9 w-full items-center gap-1.5 rounded-control px-2.5 text-left transition-colors hover:bg-sunken ' +
  'aria-[current]:bg-primary-soft aria-[current]:font-semibold aria-[current]:text-primary max-md:h-11 max-md:w-auto';

function ConsoleNav({ section, onShow }: { section: ConsoleSection; onShow: (section: ConsoleSection) => void }) {
  const [isOpened, setOpened] = useState<boolean>();
  // Until the button is pressed, isOpened is undefined and the group follows the section, open on
  // security and closed elsewhere. The first press stores the opposite of what is shown, and from
  // then on the section no longer matters.
  const isOpen = isOpened ?? section === 'security';
  const entry = ({ value, label }: (typeof CONSOLE_SECTIONS)[number]) => (
    <button
      key={value}
      type="button"
      aria-current={value === section ? 'page' : undefined}
      onClick={() => onShow(value)}
      className={navLook}
    >
      {label}
    </button>
  );
  // Both groups filter the same list, so a section added to CONSOLE_SECTIONS lands in the upper
  // group unless its value is security.
  return (
    <nav aria-label="组织管理" className="text-ink-2 max-md:flex max-md:flex-wrap max-md:px-2">
      <h2 className="px-2.5 pb-1 font-normal text-ink-3 text-note max-md:sr-only">组织</h2>
      {CONSOLE_SECTIONS.filter(({ value }) => value !== 'security').map(entry)}
      <h2 className="px-2.5 pt-3 pb-1 font-normal text-ink-3 text-note max-md:sr-only">设置</h2>
      <button type="button" aria-expanded={isOpen} onClick={() => setOpened(!isOpen)} className={navLook}>
        {isOpen ? <ChevronDown aria-hidden="true" /> : <ChevronRight aria-hidden="true" />}
        设置
      </button>
      {isOpen ? (
        <div className="md:pl-5">{CONSOLE_SECTIONS.filter(({ value }) => value === 'security').map(entry)}</div>
      ) : null}
    </nav>
  );
}
