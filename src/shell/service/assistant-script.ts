import { DomainRegistry } from '#core/registries/domains.ts';
import { listNavigationRoutes, type RouteDescriptor, RouteRegistry } from '#core/registries/routes.ts';

/** After so many steps it gives up looking for the way to a page. */
const PATIENCE = 8;

/** Stands in where no language model is set up: it opens the page and class that a request names, and says so. */
export function answerByScript(question: string) {
  const action = nextAction(question);
  const call = { name: 'AgentOutput', arguments: JSON.stringify({ action }) };
  const message = { role: 'assistant', tool_calls: [{ id: 'next', type: 'function', function: call }] };
  return { choices: [{ finish_reason: 'tool_calls', message }] };
}

function nextAction(prompt: string) {
  const [request = ''] = prompt.split('<user_request>\n')[1]?.split('\n</user_request>') ?? [];
  const [page, ...others] = namedPages(request);
  if (!page) return done(false, '本地演示模型只会按名称打开导航里的页面，例如“打开考勤点名”。');
  if (others.length > 0) return done(false, `要打开哪个页面？${[page, ...others].map(quoted).join('、')}`);
  if (/^Current Page: .*\(([^()\n]*)\)$/m.exec(prompt)?.[1]?.endsWith(`/workbench${page.path}`)) {
    return openClass(request, page.label, prompt) ?? done(true, `已打开“${page.label}”。`);
  }

  const controls = readControls(prompt);
  if (!page.navigation) return openBySearch(page, controls, prompt);
  const groups = DomainRegistry.all.map(({ label: domain }) =>
    controls.find(({ tag, label }) => tag === 'button' && (label === domain || label === `${domain}菜单`)),
  );
  const at = DomainRegistry.all.findIndex(({ id }) => id === page.domainId);
  const link = controls.find(({ tag, label }) => tag === 'a' && label === page.label);
  const next = link ?? groups[at] ?? controls.find(({ label }) => label === '打开导航');
  // An opened group without the link, or only its neighbours: the navigation has to be scrolled.
  const above = groups.slice(0, at + 1).findLast(Boolean);
  const seen = next ?? above ?? groups.find(Boolean);
  const step = Number(/Step (\d+) of/.exec(prompt)?.[1]);
  if (!seen || step > PATIENCE) return done(false, `请在导航中自己打开“${page.label}”。`);
  if (next && !next.isExpanded) return { click_element_by_index: { index: next.index } };
  return { scroll: { down: above !== undefined, num_pages: 1, index: seen.index } };
}

/** Phones have no search, and it does not know every page. */
function openBySearch(page: RouteDescriptor, controls: ReturnType<typeof readControls>, prompt: string) {
  const way = controls.find(({ tag, label }) => /^(a|div)$/.test(tag) && label === page.label);
  if (way) return { click_element_by_index: { index: way.index } };
  const search = controls.find(({ label }) => label === '搜索功能或应用');
  const hasSearched = prompt.includes(`已输入${quoted(page)}`);
  if (search && !hasSearched) return { input_text: { index: search.index, text: page.label } };
  return done(false, `${quoted(page)}不在导航里，请从相关页面自己打开。`);
}

const quoted = ({ label }: RouteDescriptor) => `“${label}”`;
const done = (success: boolean, text: string) => ({ done: { success, text } });

const CLASS_NAME = /([小初高][一二三四五六]|[一二三四五六七八九\d]年级)?\d{1,3}班/;
/** 初二（5）班 is 初二5班. */
const plain = (text: string) => text.replace(/[\s()（）]/g, '');
/** 合唱团 · 流动班 */
const nameOf = (option: string) => plain(option.split(' · ')[0] ?? '');
/** What the page's text says of the frame's picker: the class that is open, and all of them, a line each. */
const CLASS_PICKER = /\[(\d+)\]<select aria-label=我的班级([^<>]*)>([^<>]*?) \/>/;

/** What is left to do when the page is there and the request names a class. */
function openClass(request: string, page: string, prompt: string) {
  const words = plain(request);
  const [, index, attributes = '', options = ''] = CLASS_PICKER.exec(prompt) ?? [];
  const [present = ''] = attributes.split(' data-page-agent-description=')[1]?.split(' title=') ?? [];
  const wanted = options
    .split('\n')
    .filter((option) => words.includes(nameOf(option)))
    .sort((a, b) => b.length - a.length)[0];
  const name = wanted ? nameOf(wanted) : CLASS_NAME.exec(words)?.[0];
  if (!name) return undefined;
  if (plain(present) === name) return done(true, `已打开${name}的“${page}”。`);
  if (!index) return done(false, `已打开“${page}”，班级没有换，请自己选择${name}。`);
  if (!wanted) return done(false, `已打开“${page}”，班级没有换：当前账号里没有${name}。`);
  // Choosing loads the page again. Whoever is here once more has refused that, for the sake of what is not saved.
  if (prompt.includes(`option (${wanted})`)) return done(false, `已打开“${page}”，班级没有换成${name}。`);
  return { select_dropdown_option: { index: Number(index), text: wanted } };
}

/** Shorter names are also words for other things: 成员, 班级. */
const NAMES_A_PAGE = 3;

/**
 * The page that the request names; several when it names none of them clearly. A whole name counts first, of those the
 * longest: 待办日历 is not 日历. Else a part of a name that no other page shares, of several the last, as in 学生的成绩.
 */
function namedPages(request: string): RouteDescriptor[] {
  const words = request.replace(/成员|名单/g, '名册');
  const inNavigation = DomainRegistry.all.flatMap(({ id }) => listNavigationRoutes(id));
  const elsewhere = RouteRegistry.all.filter(
    ({ status, label }) => status !== 'RETIRED' && label.length >= NAMES_A_PAGE,
  );
  const [named] = [...inNavigation, ...elsewhere]
    .filter(({ label }) => words.includes(label))
    .sort((a, b) => b.label.length - a.label.length);
  if (named) return [named];

  const pagesByPart = new Map<string, RouteDescriptor[]>();
  for (const page of inNavigation) {
    for (let at = 0; at < page.label.length - 1; at++) {
      const part = page.label.slice(at, at + 2);
      if (words.includes(part)) pagesByPart.set(part, [...(pagesByPart.get(part) ?? []), page]);
    }
  }
  const [clearest] = [...pagesByPart].sort(
    ([part, pages], [other, others]) =>
      pages.length - others.length || words.lastIndexOf(other) - words.lastIndexOf(part),
  );
  return clearest?.[1] ?? [];
}

/** The lines of the page's text that stand for controls, as `[12]<a href=/workbench/ >工作台 />`. */
function readControls(prompt: string) {
  return [...prompt.matchAll(/^[ \t]*\*?\[(\d+)\]<(\w+) ([^>\n]*)>?(.*)$/gm)].map(
    ([, index, tag = '', attributes = '', text = '']) => ({
      index: Number(index),
      tag,
      label: text.replace(/ \/>$/, '') || /aria-label=(\S+)/.exec(attributes)?.[1],
      isExpanded: attributes.includes('aria-expanded=true'),
    }),
  );
}
