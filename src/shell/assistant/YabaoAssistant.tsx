/*
 * Lets the user hand a task to the page agent and follow or stop it. The loaded configuration and
 * the network state decide on one notice, and while there is one, the field and the start button
 * are disabled. The task hook runs the work and supplies progress and result; this component adds
 * the mask over the page, moves the focus and handles Escape. Closing merely hides the panel, so
 * neither the state nor a running task ends with it.
 */
import { X } from 'lucide-react';
import { type FormEvent, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { isComposing } from '#core/kit/is-composing.ts';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { TASK_MAX_LENGTH } from './assistant-rules.ts';
import { loadAssistantConfig } from './model-client.ts';
import { PageMask } from './PageMask.tsx';
import { useAssistantTask } from './use-assistant-task.ts';

/** The assistant's panel. Closed it stays as it is: a task goes on and the text is kept. */
export function YabaoAssistantWidget({
  open,
  onClose,
  onBusyChange,
}: {
  open: boolean;
  onClose: () => void;
  /**
   * Told once on mounting and again whenever `running` changes. An unstable function here would be
   * called after each render that replaces it.
   */
  onBusyChange: (busy: boolean) => void;
}) {
  const config = useLoad(['assistant-config'], loadAssistantConfig);
  const online = useOnline();
  const [text, setText] = useState('');
  const { running, progress, result, run, stop } = useAssistantTask();

  // Undefined during a refetch even if older data is at hand, so no task starts on a configuration
  // that is just being replaced.
  const model = !config.isFetching && config.data?.enabled ? config.data : undefined;
  // An earlier error is held back while fetching, so a retry shows the reading notice and not the
  // old failure.
  const failure = config.isError && !config.isFetching ? messageOf(config.error, '芽宝配置暂时不可用') : undefined;
  // The first match wins: offline, then loading, then failure, then no model. Offline with a
  // failed configuration therefore shows only the network text, and the retry button stays away
  // until the connection is back.
  const notice = !online
    ? '当前网络已断开，恢复联网后再试。'
    : config.isFetching
      ? '正在读取芽宝配置…'
      : (failure ?? (model ? undefined : '管理员尚未配置芽宝模型服务。'));

  const panel = useRef<HTMLElement>(null);
  const focusOn = (control: string) => panel.current?.querySelector<HTMLElement>(control)?.focus();
  // True when the text field should get the focus as soon as the panel is open and free of
  // notices. It starts true for the first opening.
  const isFieldDue = useRef(true);

  useEffect(() => onBusyChange(running), [running, onBusyChange]);
  // Runs after every render, without a dependency list, because where the focus lies is not part
  // of the state and must be looked up each time.
  useEffect(() => {
    const focused = document.activeElement;
    // Closing makes the field due again. So does a notice that appears while the focus is inside,
    // since it disables the field: after a retry the panel holds the focus, and the field receives
    // it once the configuration has arrived.
    if (!open || (notice && panel.current?.contains(focused))) isFieldDue.current = true;
    else if (isFieldDue.current && !notice) {
      // Cleared before the check below, so a user who is busy elsewhere is passed over once and
      // not pulled back by a later render.
      isFieldDue.current = false;
      // Whoever has gone on with the page meanwhile stays there.
      if (focused === document.body || panel.current?.parentElement?.contains(focused)) focusOn('textarea');
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the button that had the focus gives way to another
  useEffect(() => {
    // The start and stop buttons have different keys, so pressing one removes it and the focus
    // falls to the body. The button now standing in its place takes it over; a focus that lies
    // anywhere else is left alone.
    if (document.activeElement === document.body) focusOn('form button');
  }, [running]);
  useEffect(() => {
    // The agent takes the focus along to what it presses, so this key stops it from anywhere.
    const onKeyDown = (event: KeyboardEvent) => {
      // While an input method is composing, Escape belongs to it and must not stop the task.
      if (event.key !== 'Escape' || isComposing(event)) return;
      // Stopping comes before closing: during a task the first Escape ends the task, and only a
      // later one, with the focus in the panel, closes it.
      if (running) stop();
      else if (panel.current?.contains(document.activeElement)) onClose();
      else return;
      // Only a key that was used here is held back; otherwise the early return leaves Escape to
      // the page.
      event.preventDefault();
      event.stopPropagation();
    };
    // The capture phase at the window comes before handlers on the page's elements, so one press
    // does not also close a dialog there. With no dependency list the listener is renewed after
    // each render and sees the current `running` and `onClose`.
    window.addEventListener('keydown', onKeyDown, true);
    // The capture flag must match that of the registration, or the old listener would remain.
    return () => window.removeEventListener('keydown', onKeyDown, true);
  });

  function retry(): void {
    panel.current?.focus(); // this button goes away
    void config.refetch();
  }

  function submit(event: FormEvent): void {
    event.preventDefault();
    // The text is not cleared here, so the same task can be corrected and sent again.
    if (model && online) void run(text, model.maxSteps);
  }

  // A phone shows the page at work instead.
  const whileIdle = running && 'max-md:hidden';
  // The mask stands outside the section, so it still covers the page when the panel is hidden
  // during a task.
  return (
    <>
      {running ? <PageMask /> : null}
      <section
        ref={panel}
        role="dialog"
        aria-label="芽宝助手"
        tabIndex={-1}
        hidden={!open}
        className="absolute right-0 bottom-full mb-3 flex max-h-[calc(100dvh-100px)] w-90 max-w-[calc(100vw-32px)] flex-col rounded-dialog border border-line bg-sheet text-ink-2 shadow-dialog outline-none"
      >
        <header className="flex items-center gap-2 border-line border-b py-2.5 pr-2 pl-4">
          <div className="min-w-0 flex-1">
            <h2 className="font-semibold text-ink text-lead">芽宝助手</h2>
            <p className="text-ink-3 text-note">{model ? (model.modelLabel ?? '受控模型') : '受控页面操作'}</p>
          </div>
          <StatusBadge className="max-sm:hidden">受控操作</StatusBadge>
          <IconButton label="关闭芽宝助手" onClick={onClose}>
            <X />
          </IconButton>
        </header>
        <div className="flex min-h-0 flex-col gap-3 overflow-y-auto p-4">
          <p className={classNames('text-small', whileIdle)}>我可以帮你查找页面、切换模块和填写低风险表单。</p>
          {notice ? (
            <div className="flex items-center gap-2 rounded-control bg-sunken py-2 pr-2 pl-3 text-small">
              <p className="flex-1">{notice}</p>
              {online && failure ? (
                <Button variant="secondary" size="sm" onClick={retry}>
                  重试
                </Button>
              ) : null}
            </div>
          ) : null}
          <div role="status" className="empty:hidden">
            {progress ? (
              <p className="flex items-center gap-2 text-ink text-small">
                <Spinner className="size-4 text-primary" />
                {progress}
              </p>
            ) : null}
          </div>
          <div role="status" className="empty:hidden">
            {result ? (
              <p className="max-h-[35dvh] overflow-y-auto whitespace-pre-line break-words rounded-control bg-sunken px-3 py-2 text-ink text-small">
                {result}
              </p>
            ) : null}
          </div>
          <form onSubmit={submit} className="flex flex-col gap-2">
            <label htmlFor="yabao-task" className="sr-only">
              告诉芽宝你要做什么 <span>*</span>
            </label>
            <LimitedTextarea
              data-unwatched
              id="yabao-task"
              rows={4}
              className={classNames(whileIdle)}
              maxLength={TASK_MAX_LENGTH}
              value={text}
              onValueChange={setText}
              placeholder="例如：打开初二3班的成员页面"
              disabled={running || notice !== undefined}
              style={{ minHeight: 'calc(4lh + 16px)' }}
            />
            {running ? (
              // The second press of a double click on the button that stood here is not meant for this one.
              <Button key="stop" variant="secondary" onClick={({ detail }) => detail < 2 && stop()}>
                停止任务
              </Button>
            ) : (
              <Button key="start" type="submit" disabled={notice !== undefined}>
                开始执行
              </Button>
            )}
          </form>
          <p className={classNames('text-ink-3 text-note', whileIdle)}>
            提交、删除、支付和权限变更不会由芽宝自动执行。请在页面确认前检查对象和范围。
          </p>
        </div>
      </section>
    </>
  );
}

function useOnline(): boolean {
  // React reads the value again at each event and renders only if it has changed.
  return useSyncExternalStore(subscribeToNetwork, () => navigator.onLine);
}

/**
 * Defined outside the component so that it stays the same function; a new one at each render would
 * make React subscribe anew every time.
 */
function subscribeToNetwork(listener: () => void) {
  window.addEventListener('online', listener);
  window.addEventListener('offline', listener);
  return () => {
    window.removeEventListener('online', listener);
    window.removeEventListener('offline', listener);
  };
}
