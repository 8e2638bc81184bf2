import { isSensitivePage } from './assistant-rules.ts';

const GUARD = 'data-kelvo-page-agent-guard';
/** The page reader takes no element for a control that carries this. Others may set it too. */
const NOT_INTERACTIVE = 'data-page-agent-not-interactive';
const OUT_OF_REACH = '[data-page-agent-blocked]';

const CONTROLS = [
  'button',
  'a[href]',
  'input',
  'select',
  'textarea',
  '[contenteditable]:not([contenteditable="false"])',
  // What menus, lists and switches are made of where the browser has no element of its own.
  ...['button', 'link', 'menuitem', 'menuitemcheckbox', 'menuitemradio', 'option', 'tab', 'switch'].map(
    (role) => `[role="${role}"]`,
  ),
].join();

const RISKY_CONTROL =
  /支付|购买|开通|退款|删除|清空|注销|停用|移除|权限|管理员|改密|密码|账号安全|发布|提交|保存|确认|确定|发送|邀请|创建|新建|导入|评价|兑换|撤销|冲正|批量|归档/;

/** A link of the navigation only opens a page, whatever that page is called. */
const NAVIGATION = 'a[data-guest-route]';

/** What a checkbox or switch does is said by the label around it. */
function textOf(control: HTMLElement): string {
  const named = ['aria-label', 'title', 'name', 'href'].map((name) => control.getAttribute(name));
  return [(control.closest('label') ?? control).textContent, ...named].filter(Boolean).join(' ');
}

function isRisky(control: HTMLElement): boolean {
  if (control.closest(OUT_OF_REACH)) return true;
  if (control instanceof HTMLInputElement && /^(password|file|submit|image)$/.test(control.type)) return true;
  if (control instanceof HTMLButtonElement && control.type === 'submit') return true;
  // An address that cannot be resolved has no origin.
  if (control instanceof HTMLAnchorElement && control.origin !== location.origin) return true;
  return !control.matches(NAVIGATION) && RISKY_CONTROL.test(textOf(control));
}

/** Hides from the agent whatever commits, deletes, pays or changes rights. Returns how many controls that are. */
export function applyPageGuard(root: Document, path: string): number {
  for (const marked of root.querySelectorAll(`[${GUARD}]`)) {
    marked.removeAttribute(GUARD);
    marked.removeAttribute(NOT_INTERACTIVE);
  }
  const controls = [...root.querySelectorAll<HTMLElement>(CONTROLS)];
  const risky = isSensitivePage(path) ? controls : controls.filter(isRisky);
  for (const control of risky) {
    control.setAttribute(GUARD, 'true');
    control.setAttribute(NOT_INTERACTIVE, '');
  }
  return risky.length;
}

/** Whether an element, or the control that it is the label of, belongs to something that the guard has marked. */
export function isGuarded(element: Element): boolean {
  const control = element.closest('label')?.control;
  return [element, control].some((part) => part?.closest(`[${GUARD}], ${OUT_OF_REACH}`));
}

/**
 * Everything inside guarded controls, and the labels around them. They hand their pointer cursor down, by which the page
 * reader knows controls.
 */
export function insideGuarded(root: Document): Element[] {
  const label = `label:has([${GUARD}])`;
  return [...root.querySelectorAll(`${label}, :is([${GUARD}], ${OUT_OF_REACH}, ${label}) *`)];
}
