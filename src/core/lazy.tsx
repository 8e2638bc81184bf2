import { type ComponentType, type ReactNode, startTransition, useLayoutEffect, useState } from 'react';
import { MissingPart } from './late/MissingPart.tsx';

interface Options {
  /** What is shown when its files can't be had: a word about it, nothing, or the error panel of the page around it. */
  whenMissing?: 'SAY' | 'HIDE' | 'THROW';
}

/** The properties of dialogs. One that can't be loaded shows that over the page, too, and can be closed. */
interface Closable {
  open?: boolean;
  onClose?: () => void;
  onOpenChange?: (open: boolean) => void;
}

/**
 * A component whose module is fetched when it is first shown, or earlier by `preload`. Unlike React's own `lazy`, which
 * shows its fallback for at least 300 ms, it appears as soon as it has been fetched. When that fails it says so in its
 * place and tries again, while the page around it goes on.
 */
export function lazy<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  fallback: ReactNode = null,
  { whenMissing = 'SAY' }: Options = {},
) {
  let loaded: ComponentType<Props> | undefined;
  const preload = async () => {
    loaded ??= await load();
    return loaded;
  };

  // biome-ignore lint/correctness/noComponentHookFactories: made once for each module, not while rendering
  function Lazy(props: Props) {
    const [Component, setComponent] = useState(() => loaded);
    const [failure, setFailure] = useState<{ error: unknown }>();
    const fetchIt = () =>
      preload().then(
        (arrived) => startTransition(() => setComponent(() => arrived)),
        (error) => setFailure({ error }),
      );
    // biome-ignore lint/correctness/useExhaustiveDependencies: asks once; after a failure `MissingPart` does
    useLayoutEffect(() => {
      if (!Component) void fetchIt();
    }, []);
    if (Component) return <Component {...props} />;
    if (!failure) return fallback;
    const { open, onClose, onOpenChange } = props as Closable;
    const close = onClose ?? (onOpenChange && (() => onOpenChange(false)));
    if (whenMissing === 'THROW' && !close) throw failure.error;
    const isHidden = whenMissing === 'HIDE' || open === false;
    return <MissingPart error={failure.error} onRetry={fetchIt} onClose={close} isHidden={isHidden} />;
  }
  return Object.assign(Lazy, { preload });
}
