import type { ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { PassThrough } from 'node:stream';

/** A helper's process that does what the test says. */
export class FakeHelperProcess extends EventEmitter {
  readonly stdin = new PassThrough();
  readonly stdout = new PassThrough();
  readonly stderr = new PassThrough();
  readonly signals: string[] = [];
  pid: number | undefined = 4711;
  exitCode: number | null = null;
  signalCode: string | null = null;
  killed = false;
  /** The system refuses to end it. */
  unkillable = false;

  kill(signal = 'SIGTERM'): boolean {
    this.signals.push(signal);
    if (this.unkillable) return false;
    this.killed = true;
    return true;
  }

  prints(...lines: unknown[]): void {
    // As it comes from the pipe, without waiting for a turn of the event loop.
    for (const line of lines) {
      this.stdout.emit('data', `${typeof line === 'string' ? line : JSON.stringify(line)}\n`);
    }
  }

  ends(code: number | null, signal: string | null = null): void {
    this.exitCode = code;
    this.signalCode = signal;
    this.emit('exit', code, signal);
    this.emit('close', code, signal);
  }

  asChild = (): ChildProcess => this as unknown as ChildProcess;
}
