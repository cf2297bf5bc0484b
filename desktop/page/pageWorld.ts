/** Runs before the page's own scripts, in their world: does what the preload asks for there. */
import { connectWorlds } from './connectWorlds.ts';

if (window === window.top) {
  const { preload, page } = PAGE_CONTEXT.channel;
  connectWorlds({ to: preload, from: page }, (source, ...args) => {
    const run = new Function(`return (${source})`)() as (...args: unknown[]) => unknown;
    return run(...args);
  });
}
