import { useDispatch, useSelector, useStore } from 'react-redux';
import type { AppDispatch, SharedState, WindowStore } from './store.ts';

export const useAppDispatch = useDispatch.withTypes<AppDispatch>();

/** Reads what every window's store holds. */
export const useShared = useSelector.withTypes<SharedState>();

/** The store itself, for what outlives a render. */
export const useWindowStore = useStore as unknown as () => WindowStore;
