import type { Area } from '#main/area.ts';
import type { Program } from '#main/program.ts';

export const joinPermissions = (_program: Program) => ({}) satisfies Area;
