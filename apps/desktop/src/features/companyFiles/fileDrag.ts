import { type DragEvent, useState } from "react";

const DRAG_TYPE = "text/file-id";
const POINTER_OFFSET_PX = 12;

export function startFileDrag(
  { dataTransfer }: DragEvent,
  file: { _id: string; originalName: string },
): void {
  dataTransfer.setData(DRAG_TYPE, file._id);
  dataTransfer.setData("text/plain", file._id);
  dataTransfer.effectAllowed = "move";
  const label = document.createElement("div");
  label.className =
    "fixed -top-96 max-w-45 truncate rounded-md border bg-raised px-2 py-1 text-sm text-ink";
  label.textContent = `▤ ${file.originalName}`;
  document.body.append(label);
  dataTransfer.setDragImage(label, POINTER_OFFSET_PX, POINTER_OFFSET_PX);
  // The browser takes its picture of the label after this event.
  setTimeout(() => label.remove());
}

/** Makes an element take a dragged file. Without `onDrop` it takes nothing. */
export function useFileDropTarget(onDrop?: (fileId: string) => unknown) {
  const [isOver, setOver] = useState(false);
  const handlers = onDrop && {
    onDragOver(event: DragEvent) {
      if (!event.dataTransfer.types.includes(DRAG_TYPE)) return;
      event.preventDefault();
      setOver(true);
    },
    onDragLeave: () => setOver(false),
    onDrop(event: DragEvent) {
      event.preventDefault();
      setOver(false);
      // Another program can start such a drag too, and the id becomes part of a request's path.
      const fileId = event.dataTransfer.getData(DRAG_TYPE);
      if (/^[\da-f]{24}$/u.test(fileId)) void onDrop(fileId);
    },
  };
  return { isOver, handlers };
}
