import { PageController } from '@page-agent/page-controller';
import { lastWriteAt, refuseWrites } from '#core/request/assistant-writes.ts';
import { applyPageGuard, insideGuarded, isGuarded } from './page-guard.ts';

const PRESSES = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'];
const REFUSED = { success: false, message: '❌ 该控件只能由用户自己操作，请跳过它并告诉用户。' };
const NOT_WRITTEN = {
  success: false,
  message: '❌ 这一步会保存、提交或更改内容，没有执行：只能由用户自己操作。请停下，并告诉用户该做什么。',
};
type Outcome = typeof NOT_WRITTEN;

/** No page waits longer before it saves what was typed. */
const SAVED_AFTER_MS = 1_000;
/** A task waits no longer than this for a slow connection. */
const PATIENCE_MS = 10_000;

const GONE = { success: false, message: '❌ 该控件已不在页面上，请按新的页面内容重新选择。' };

/** The page as the agent sees and touches it: without what the guard blocks, and not at all once the task is stopped. */
export class GuardedPage extends PageController {
  readonly #stop: AbortSignal;
  readonly #hidden: Element[];
  readonly #life = new AbortController();
  #pressWasRefused = false;
  #allowWrites: (() => void) | undefined;
  /** When the page was touched last; at first, when the task began. */
  #touchedAt = Date.now();

  /** Whether the page wanted to write something because of the agent. */
  hasRefusedWrites = false;
  #isRefusalUnread = false;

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
    // Half a second passes between the agent's choice and its press, so the press itself is checked once more.
    for (const type of PRESSES) {
      window.addEventListener(type, this.#judgePress, { capture: true, signal: this.#life.signal });
    }
  }

  /**
   * Some pages write only a while after a press that was reported as a success: a refusal is told with the page's next
   * state.
   */
  override async getBrowserState() {
    const state = await super.getBrowserState();
    if (!this.#isRefusalUnread) return state;
    this.#isRefusalUnread = false;
    return { ...state, content: `${NOT_WRITTEN.message}\n${state.content}` };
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

  override clickElement(index: number) {
    return this.#touch(() => this.#press(index));
  }

  async #press(index: number) {
    if (!this.#elementAt(index)) return GONE;
    this.#pressWasRefused = false;
    const result = await super.clickElement(index);
    return this.#pressWasRefused ? REFUSED : result;
  }

  /** Written here because the original presses the field first and writes half a second later, whatever happened. */
  override inputText(index: number, text: string) {
    return this.#touch(async () => {
      const pressed = await this.#press(index);
      if (!pressed.success) return pressed;
      const field = this.#elementAt(index);
      if (!field) return GONE;
      if (!this.#mayTouch(field)) return REFUSED;
      if (!write(field, text)) return { success: false, message: '❌ 该控件不能输入文字。' };
      return { success: true, message: `✅ 已输入“${text}”。` };
    });
  }

  override selectOption(index: number, text: string) {
    return this.#touch(async () => {
      const list = this.#elementAt(index);
      if (!list) return GONE;
      return this.#mayTouch(list) ? super.selectOption(index, text) : REFUSED;
    });
  }

  override dispose(): void {
    this.#life.abort();
    super.dispose();
  }

  /** Nothing is written from the first touch on. What the teacher has typed or pressed before it is saved first. */
  async #touch(act: () => Promise<Outcome>): Promise<Outcome> {
    if (!this.#allowWrites) await this.#writesDone();
    this.#allowWrites ??= refuseWrites(() => {
      this.hasRefusedWrites = true;
      this.#isRefusalUnread = true;
    });
    try {
      const result = await act();
      if (!this.#isRefusalUnread) return result;
      this.#isRefusalUnread = false;
      return NOT_WRITTEN;
    } finally {
      this.#touchedAt = Date.now();
    }
  }

  /** Gives the page back, once it would have saved what the agent did last. */
  async handBack(): Promise<void> {
    if (this.#allowWrites) await this.#writesDone();
    this.#allowWrites?.();
  }

  async #writesDone(): Promise<void> {
    const since = Date.now();
    const restsFor = () => Date.now() - Math.max(this.#touchedAt, lastWriteAt());
    while (restsFor() < SAVED_AFTER_MS && Date.now() - since < PATIENCE_MS) await pause(50);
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

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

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
