/** The fast Fourier transform. */

/** Turns complex numbers into their spectrum, in place and unscaled. Their count is a power of two. */
export function fft(re: Float32Array, im: Float32Array): void {
  const n = re.length;
  for (let i = 1, j = 0; i < n; i++) {
    let bit = n >> 1;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i >= j) continue;
    [re[i], re[j]] = [re[j]!, re[i]!];
    [im[i], im[j]] = [im[j]!, im[i]!];
  }
  for (let half = 1; half < n; half *= 2) {
    const stepRe = Math.cos(Math.PI / half);
    const stepIm = -Math.sin(Math.PI / half);
    let turnRe = 1;
    let turnIm = 0;
    for (let k = 0; k < half; k++) {
      for (let a = k; a < n; a += 2 * half) {
        const b = a + half;
        const bRe = re[b]! * turnRe - im[b]! * turnIm;
        const bIm = re[b]! * turnIm + im[b]! * turnRe;
        re[b] = re[a]! - bRe;
        im[b] = im[a]! - bIm;
        re[a] = re[a]! + bRe;
        im[a] = im[a]! + bIm;
      }
      const next = turnRe * stepRe - turnIm * stepIm;
      turnIm = turnRe * stepIm + turnIm * stepRe;
      turnRe = next;
    }
  }
}
