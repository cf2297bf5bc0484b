/** Reads files beside the service, so that a large one keeps nobody else waiting. */
import { parentPort, workerData } from 'node:worker_threads';
import { readSnippetFile } from './formats/readSnippetFile.ts';
import type { ImportTask } from './inImportThread.ts';
import { planImport } from './planImport.ts';
import { previewOf } from './previewOf.ts';

/** Handed over as bytes, which costs the service nothing; it reads them piece by piece. */
const SNIPPETS_A_PIECE = 200;

const bytesOf = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

const work = (task: ImportTask): Uint8Array[] => {
  if (task.kind === 'preview')
    return [bytesOf({ data: previewOf(readSnippetFile(task.content), task.library, task.names) })];
  const { snippets, ...counts } = planImport(task.source, task.selectedKeys, task.library, task.names);
  const pieces = [bytesOf(counts)];
  for (let at = 0; at < snippets.length; at += SNIPPETS_A_PIECE)
    pieces.push(bytesOf(snippets.slice(at, at + SNIPPETS_A_PIECE)));
  return pieces;
};

const pieces = work(workerData as ImportTask);
parentPort!.postMessage(
  pieces,
  pieces.map(({ buffer }) => buffer as ArrayBuffer),
);
