/**
 * The part of the recorder that runs on the audio thread. It measures the peak of the microphone, and sends what it
 * records to `recorder.ts` in chunks.
 */

declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

/** The right side is null while it is the same as the left. */
type Chunk = [left: Float32Array<ArrayBuffer>, right: Float32Array<ArrayBuffer> | null];

export type RecorderMessage = { peak: [left: number, right: number] } | { chunk: Chunk } | { done: true };

/** Both in frames. */
const CHUNK = 12_000;
const PEAK_EVERY = 1024;

const emptyChunk = () => [new Float32Array(CHUNK), new Float32Array(CHUNK)] as const;

class ZaverelRecorder extends AudioWorkletProcessor {
  private on = false;
  private peak: [left: number, right: number] = [0, 0];
  private count = 0;
  private buf = emptyChunk();
  private fill = 0;
  private two = false;

  constructor() {
    super();
    this.port.onmessage = ({ data }) => {
      if (data === 'start') this.start();
      if (data === 'stop') this.stop();
    };
  }

  private start(): void {
    this.buf = emptyChunk();
    this.fill = 0;
    this.two = false;
    this.on = true;
  }

  private stop(): void {
    this.on = false;
    this.sendChunk();
    this.send({ done: true });
  }

  private send(message: RecorderMessage, memory: ArrayBuffer[] = []): void {
    this.port.postMessage(message, memory);
  }

  private sendChunk(): void {
    if (this.fill === 0) return;
    const left = this.buf[0].slice(0, this.fill);
    const right = this.two ? this.buf[1].slice(0, this.fill) : null;
    this.send({ chunk: [left, right] }, right ? [left.buffer, right.buffer] : [left.buffer]);
    this.fill = 0;
  }

  process([input = []]: Float32Array[][]): boolean {
    const [left, right = left] = input;
    if (!left || !right) return true;
    this.two ||= this.on && right !== left;
    for (let i = 0; i < left.length; i++) {
      this.peak[0] = Math.max(this.peak[0], Math.abs(left[i]!));
      this.peak[1] = Math.max(this.peak[1], Math.abs(right[i]!));
      if (!this.on) continue;
      this.buf[0][this.fill] = left[i]!;
      this.buf[1][this.fill] = right[i]!;
      if (++this.fill === CHUNK) this.sendChunk();
    }
    this.count += left.length;
    if (this.count >= PEAK_EVERY) {
      this.send({ peak: this.peak });
      this.peak = [0, 0];
      this.count = 0;
    }
    return true;
  }
}

registerProcessor('zaverel-recorder', ZaverelRecorder);
