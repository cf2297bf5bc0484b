import { createContext, type ReactNode, useContext } from 'react';

/**
 * What one hook holds, for everything below its provider: it goes on while those that show it come and go.
 * Answers the provider, and the hook that reads it.
 */
export const shareHook = <Value extends object>(useValue: () => Value) => {
  const Shared = createContext<Value | null>(null);
  // biome-ignore lint/correctness/noComponentHookFactories: made once for each hook, where its module loads
  const Provider = ({ children }: { children: ReactNode }) => <Shared value={useValue()}>{children}</Shared>;
  // biome-ignore lint/correctness/noComponentHookFactories: as above
  const useShared = (): Value => {
    const value = useContext(Shared);
    if (!value) throw new Error(`Nothing provides ${useValue.name} here.`);
    return value;
  };
  return [Provider, useShared] as const;
};
