import { spawn } from 'node:child_process';
import type { Area } from '#main/area.ts';
import { logger } from '#main/log.ts';
import { openPath } from '#main/ports/openPath.ts';
import { openTryoutFile, type TryoutOpenResult, writeTryoutFile } from './tryoutFile.ts';

const log = logger('try-it-for-real');

const openTryoutInEditor = async ({ content }: { content: string }): Promise<TryoutOpenResult> => {
  if (typeof content !== 'string' || !content) return { ok: false, via: 'none', reason: 'no-content' };
  try {
    const { platform } = process;
    const result = await openTryoutFile(writeTryoutFile(content), {
      platform,
      shellOpenPath: openPath,
      spawn,
    });
    const { ok, via, reason = '-', unconfirmed } = result;
    if (!ok) log.warn(`the editor did not open: via=${via} reason=${reason}`);
    else if (unconfirmed) log.info(`opener still running after the wait (via=${via}) — treated as opened`);
    return result;
  } catch (error) {
    log.warn('failed:', error);
    return { ok: false, via: 'none', reason: 'error' };
  }
};

export const joinTryout = () => ({ requests: { openTryoutInEditor } }) satisfies Area;
