/**
 * Measures how long each step of an export takes, and notes how its videos were read. Tests read both in the console.
 */
export class ExportLog {
  readonly sources = new Set<string>();
  private readonly spent = { seek: 0, upload: 0, read: 0, send: 0 };
  private last = 0;

  begin(): void {
    this.last = performance.now();
  }

  /** Adds the time since the last call to this step. */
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
