/** Where the time of an export went, and what its videos were read with: a line in the console of tests. */
export class ExportLog {
  readonly sources = new Set<string>();
  private readonly spent = { seek: 0, upload: 0, read: 0, send: 0 };
  private last = 0;

  begin(): void {
    this.last = performance.now();
  }

  /** What passed since the last call was spent on this step. */
  lap(step: keyof ExportLog['spent']): void {
    const now = performance.now();
    this.spent[step] += now - this.last;
    this.last = now;
  }

  write(frames: number): void {
    const steps = Object.entries(this.spent).map(([step, time]) => `${step} ${(time / frames).toFixed(1)}`);
    console.log('export timing ms/frame', [...this.sources].join(), ...steps);
  }
}
