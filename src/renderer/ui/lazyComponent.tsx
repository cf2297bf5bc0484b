import { type ComponentType, useEffect, useState } from 'react';
import Loader from './Loader.tsx';

type Lazy<Props> = ComponentType<Props> & {
  /** Loads the code ahead, so that the first use shows it at once. */
  preload(): Promise<void>;
};

/** Loaded when it is first shown. React's own `lazy` would keep its spinner for 300 ms at least. */
export const lazyComponent = <Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): Lazy<Props> => {
  let Loaded: ComponentType<Props> | undefined;
  const preload = async () => {
    Loaded ??= await load();
  };
  // biome-ignore lint/correctness/noComponentHookFactories: made once for each part, where its module loads
  const Component = (props: Props) => {
    const [error, setError] = useState<unknown>();
    // What this place shows: the code may arrive between its first picture and its effects.
    const [Shown, show] = useState(() => Loaded);
    useEffect(() => {
      if (!Shown) preload().then(() => show(() => Loaded), setError);
    }, [Shown]);
    // For the boundary around it.
    if (error) throw error;
    return Shown ? <Shown {...props} /> : <Loader />;
  };
  return Object.assign(Component, { preload });
};
