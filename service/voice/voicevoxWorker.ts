import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { Failure } from '#shared/lib/failure';
import type { VoicevoxStyle } from '#shared/voice/voicevox';
import type { FromWorker, ToWorker, WorkerStart } from './messages';

const ENDED = 'VOICEVOX の音声ワーカーが終了しました';

interface OpenRequest {
  resolve(wav: Uint8Array): void;
  reject(error: unknown): void;
}

/** The build puts the worker's script beside the service's own. */
const voicevoxWorkerPath = () => join(dirname(process.argv[1] ?? ''), 'voicevox-worker.js');

/** The service's end of the thread in which the speech engine works. */
export class VoicevoxWorker {
  private nextId = 0;
  private closed = false;
  private readonly pending = new Map<number, OpenRequest>();

  private constructor(
    private readonly worker: Worker,
    readonly version: string,
    readonly styles: readonly VoicevoxStyle[],
  ) {}

  /** Gives the client once the engine is loaded. */
  static async open(root: string, bundledLibDir: string | null): Promise<VoicevoxWorker> {
    // Where there is no engine, each sentence asks for it anew: that must not cost a thread.
    if (!existsSync(root)) throw new Failure(`VOICEVOX CORE のフォルダがありません: ${root}`);
    const workerData: WorkerStart = { root, bundledLibDir };
    const worker = new Worker(voicevoxWorkerPath(), { workerData });
    // Speech is no reason to keep a console running that has no window any more.
    worker.unref();
    return new Promise((resolve, reject) => {
      let client: VoicevoxWorker | undefined;
      const fail = (error: unknown) => {
        if (client) client.fail(error);
        else reject(error);
        void worker.terminate();
      };
      worker.on('message', (message: FromWorker) => {
        if (message.kind === 'ready') {
          client ??= new VoicevoxWorker(worker, message.version, message.styles);
          resolve(client);
        } else if (message.kind === 'wav') {
          client?.take(message.id)?.resolve(message.wav);
        } else if (message.id !== undefined) {
          client?.take(message.id)?.reject(new Failure(message.error ?? '音声合成に失敗しました'));
        } else {
          fail(new Failure(message.error ?? 'VOICEVOX の初期化に失敗しました'));
        }
      });
      worker.on('error', fail);
      worker.on('exit', () => fail(new Failure(ENDED)));
    });
  }

  isClosed(): boolean {
    return this.closed;
  }

  /** The text as the bytes of a WAV file. */
  async synthesize(text: string, styleId: number): Promise<Uint8Array> {
    if (this.closed) throw new Failure('VOICEVOX の音声ワーカーは終了しています');
    this.nextId += 1;
    const id = this.nextId;
    return new Promise((resolve, reject) => {
      this.send({ id, text, styleId });
      this.pending.set(id, { resolve, reject });
    });
  }

  /** From here on the client is of no use; whoever still waits for speech gets the error. */
  fail(error: unknown): void {
    this.closed = true;
    const requests = [...this.pending.values()];
    this.pending.clear();
    for (const request of requests) request.reject(error);
  }

  /** Lets the thread finish by itself: it may be in the middle of the engine's work. */
  close(): void {
    if (this.closed) return;
    this.fail(new Failure(ENDED));
    this.send({ kind: 'close' });
  }

  private send(message: ToWorker): void {
    this.worker.postMessage(message);
  }

  /** An open request, which is then no longer open. */
  private take(id: number): OpenRequest | undefined {
    const request = this.pending.get(id);
    this.pending.delete(id);
    return request;
  }
}
