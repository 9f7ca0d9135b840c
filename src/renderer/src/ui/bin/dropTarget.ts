/** Elements that take what is dropped on them. */

import type { DragEvent } from 'react';

type Dragged = DragEvent<HTMLElement>;

/** What happens with the dropped data, by its type. */
type Takes = Record<string, (data: DataTransfer) => void>;

/**
 * Returns the handlers that make an element such a target. While something is dragged over it, its `data-over` holds
 * the type of the data. Of nested targets, the innermost takes the drop.
 */
export function dropTarget(takes: Takes) {
  const typeOf = ({ dataTransfer }: Dragged) => dataTransfer.types.find((type) => type in takes);
  return {
    onDragOver: (event: Dragged) => {
      const type = typeOf(event);
      if (!type) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'copy';
      event.currentTarget.dataset.over = type;
    },
    onDragLeave: ({ currentTarget, relatedTarget }: Dragged) => {
      const inside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
      if (!inside) delete currentTarget.dataset.over;
    },
    onDrop: (event: Dragged) => {
      delete event.currentTarget.dataset.over;
      const type = typeOf(event);
      if (!type || event.defaultPrevented) return;
      event.preventDefault();
      takes[type]!(event.dataTransfer);
    },
  };
}
