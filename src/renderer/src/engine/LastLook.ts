/** What a picture looked like when it was last drawn: it is drawn again only when it has to look different. */
export class LastLook {
  private last = '';

  /** Whether that is another look than the last time it was asked. `look` is everything that the picture depends on. */
  changes(...look: unknown[]): boolean {
    const now = JSON.stringify(look);
    if (now === this.last) return false;
    this.last = now;
    return true;
  }

  /** Lets the picture be drawn next time, whatever it looks like. */
  forget(): void {
    this.last = '';
  }
}
