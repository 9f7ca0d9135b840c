/** How many entries at the beginning of a list pass `holds`, found by binary search: none after them may pass it. */
export function countWhile<T>(list: ArrayLike<T>, holds: (entry: T) => boolean): number {
  let low = 0;
  let high = list.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (holds(list[middle]!)) low = middle + 1;
    else high = middle;
  }
  return low;
}
