import { type ComponentType, type ReactNode, startTransition, useLayoutEffect, useState } from 'react';

/**
 * A component whose module is fetched when it is first shown, or earlier by `preload`. React's own `lazy` keeps what has
 * arrived back until its fallback has been up for 300 ms, even when it lasted no time to arrive; this one shows at once.
 */
export function lazy<Props extends object>(load: () => Promise<ComponentType<Props>>, fallback: ReactNode = null) {
  let loaded: ComponentType<Props> | undefined;
  const preload = async () => {
    loaded ??= await load();
    return loaded;
  };

  // biome-ignore lint/correctness/noComponentHookFactories: made once for each module, not while rendering
  function Lazy(props: Props) {
    const [Component, setComponent] = useState(() => loaded);
    useLayoutEffect(() => {
      if (Component) return;
      preload().then(
        (arrived) => startTransition(() => setComponent(() => arrived)),
        (error) =>
          setComponent(() => {
            throw error; // while rendering, so that the boundary around it answers
          }),
      );
    }, [Component]);
    return Component ? <Component {...props} /> : fallback;
  }
  return Object.assign(Lazy, { preload });
}
