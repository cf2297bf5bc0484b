import { slice } from './slice.ts';

export const uploadProgressReducer = slice(
  { progress: 0 },
  {
    UPDATE_PROGRESS: (_, progress: number) => ({ progress }),
    CLEAR_PROGRESS: () => ({ progress: 0 }),
  },
);
