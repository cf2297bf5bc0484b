import type { Area } from '#main/area.ts';
import type { Program } from '#main/program.ts';

export const joinHelper = (_program: Program) => ({}) satisfies Area;
