import { PageController } from '@page-agent/page-controller';
import { applyPageGuard, insideGuarded, isGuarded } from './page-guard.ts';

const PRESSES = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'];
const REFUSED = { success: false, message: '❌ 该控件只能由用户自己操作，请跳过它并告诉用户。' };
const GONE = { success: false, message: '❌ 该控件已不在页面上，请按新的页面内容重新选择。' };

/** The page as the agent sees and touches it: without what the guard blocks, and not at all once the task is stopped. */
export class GuardedPage extends PageController {
  readonly #stop: AbortSignal;
  readonly #hidden: Element[];
  readonly #life = new AbortController();
  #pressWasRefused = false;

  constructor(stop: AbortSignal) {
    const hidden: Element[] = [];
    // Without the package's own mask, which keeps the graphics processor of old screens busy: see PageMask.
    super({
      viewportExpansion: 1,
      includeAttributes: ['aria-label', 'role', 'name', 'placeholder', 'href', 'data-page-agent-description'],
      interactiveBlacklist: hidden,
    });
    this.#stop = stop;
    this.#hidden = hidden;
    // Half a second passes between the agent's choice and its press: the last word is spoken at the press itself.
    for (const type of PRESSES) {
      window.addEventListener(type, this.#judgePress, { capture: true, signal: this.#life.signal });
    }
  }

  override async updateTree(): Promise<string> {
    applyPageGuard(document, location.pathname);
    this.#hidden.splice(0, this.#hidden.length, ...insideGuarded(document));
    // The guard does not reach into frames.
    for (const frame of document.querySelectorAll('iframe')) frame.dataset.pageAgentIgnore = 'true';
    // What the assistant itself covers is read all the same. The reading is done when the call returns.
    const assistant = document.querySelector<HTMLElement>('[data-page-agent-blocked]');
    if (assistant) assistant.style.pointerEvents = 'none';
    const read = super.updateTree();
    if (assistant) assistant.style.pointerEvents = '';
    return read;
  }

  override async clickElement(index: number) {
    if (!this.#elementAt(index)) return GONE;
    this.#pressWasRefused = false;
    const result = await super.clickElement(index);
    return this.#pressWasRefused ? REFUSED : result;
  }

  /** Written here because the original presses the field first and writes half a second later, whatever happened. */
  override async inputText(index: number, text: string) {
    const pressed = await this.clickElement(index);
    if (!pressed.success) return pressed;
    const field = this.#elementAt(index);
    if (!field) return GONE;
    if (!this.#mayTouch(field)) return REFUSED;
    if (!write(field, text)) return { success: false, message: '❌ 该控件不能输入文字。' };
    return { success: true, message: `✅ 已输入“${text}”。` };
  }

  override async selectOption(index: number, text: string) {
    const list = this.#elementAt(index);
    if (!list) return GONE;
    return this.#mayTouch(list) ? super.selectOption(index, text) : REFUSED;
  }

  override dispose(): void {
    this.#life.abort();
    super.dispose();
  }

  /** Nothing when it has left the page: pressed there, a link would still lead away, and no listener would hear it. */
  #elementAt(index: number): HTMLElement | undefined {
    // biome-ignore lint/complexity/useLiteralKeys: the types call it private, yet nothing else knows what the agent chose
    const element = this['selectorMap'].get(index)?.ref;
    return element?.isConnected ? element : undefined;
  }

  #mayTouch(element: Element): boolean {
    if (this.#stop.aborted) return false;
    applyPageGuard(document, location.pathname);
    return !isGuarded(element);
  }

  #judgePress = (event: Event) => {
    if (event.isTrusted || !(event.target instanceof Element) || this.#mayTouch(event.target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    this.#pressWasRefused = true;
  };
}

function write(field: HTMLElement, text: string): boolean {
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) {
    // The prototype's own setter: React watches the one of the element and would see no change.
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, text);
    return field.dispatchEvent(new Event('input', { bubbles: true }));
  }
  if (!field.isContentEditable) return false;
  document.getSelection()?.selectAllChildren(field);
  return document.execCommand('insertText', false, text);
}
