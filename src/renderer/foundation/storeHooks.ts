import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, SharedState } from './store.ts';

export const useAppDispatch = useDispatch.withTypes<AppDispatch>();

/** Reads what every window's store holds. */
export const useShared = useSelector.withTypes<SharedState>();
