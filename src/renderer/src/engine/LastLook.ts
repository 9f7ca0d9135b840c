/** Remembers what a picture was drawn from, so that it is drawn again only when that has changed. */
export class LastLook {
  private last = '';

  /** Returns whether `look` differs from the last call. It has to be everything that the picture depends on. */
  changes(...look: unknown[]): boolean {
    const now = JSON.stringify(look);
    if (now === this.last) return false;
    this.last = now;
    return true;
  }

  /** Makes the next `changes` return true. */
  forget(): void {
    this.last = '';
  }
}
