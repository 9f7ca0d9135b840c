/** Where the time of an export goes. */
export class Stopwatch {
  private readonly spent = { seek: 0, upload: 0, read: 0, send: 0 };
  private last = performance.now();

  /** What passed since the last call was spent on this step. */
  lap(step: keyof Stopwatch['spent']): void {
    const now = performance.now();
    this.spent[step] += now - this.last;
    this.last = now;
  }

  /** Milliseconds. */
  perFrame(frames: number): string {
    return Object.entries(this.spent)
      .map(([step, time]) => `${step} ${(time / frames).toFixed(1)}`)
      .join(' ');
  }
}
