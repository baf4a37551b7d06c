import { type DragEvent, useState } from "react";

/** Makes an element accept drags that carry data of `type` (lower case). Only the innermost zone reacts. */
export function useDropZone(type: string, onDrop: (data: string) => void) {
  const [isOver, setIsOver] = useState(false);

  function accept(event: DragEvent): boolean {
    if (!event.dataTransfer.types.includes(type)) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  }

  const props = {
    onDragOver: (event: DragEvent) => setIsOver(accept(event)),
    onDragLeave: () => setIsOver(false),
    onDrop: (event: DragEvent) => {
      setIsOver(false);
      if (accept(event)) onDrop(event.dataTransfer.getData(type));
    },
  };
  return { isOver, props };
}
