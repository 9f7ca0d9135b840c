/** An icon of the set, in the colour of the text around it. */

import { iconParts } from '#window/engine/icons/shapes.ts';

export function IconThumb({ name, size = 20 }: { name: string; size?: number }) {
  return (
    <svg
      aria-hidden
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.8}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {iconParts(name).map((d) => (
        <path key={d} d={d} />
      ))}
    </svg>
  );
}
