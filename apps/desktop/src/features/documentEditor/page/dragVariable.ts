/** Moving a variable by dragging it. Nothing else can be dropped on the page. */
import { ATOM, caretAfter, closest, create, rangeAtEnd } from "./dom.ts";
import type { PageEditor } from "./pageEditor.ts";
import { VARIABLE } from "./variables.ts";

const TRANSPARENT_PNG =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAAC0lEQVR4nGNgAAIAAAUAAXpeqz8AAAAASUVORK5CYII=";

/**
 * Turns the pointer's position into a collapsed range. A point outside the page falls back to the
 * end of the page's last child.
 */
function dropPoint(page: HTMLElement, { clientX, clientY }: MouseEvent): Range {
  const position = document.caretPositionFromPoint(clientX, clientY);
  if (!position || !page.contains(position.offsetNode)) return rangeAtEnd(page.lastChild ?? page);
  const range = new Range();
  const atom = closest(position.offsetNode, `${ATOM}, button`);
  // A caret inside an atom or a button would nest the variable in it, so the point moves behind
  // it. Setting the start past the new range's end moves the end along, so the range stays
  // collapsed.
  if (atom) range.setStartAfter(atom);
  else range.setStart(position.offsetNode, position.offset);
  return range;
}

export function listenToDrags(editor: PageEditor, indicator: HTMLElement, signal: AbortSignal) {
  const { page } = editor;
  const blankImage = create("img", { src: TRANSPARENT_PNG });
  let dragged: HTMLElement | null = null;
  let frame = 0;

  function hideIndicator(): void {
    cancelAnimationFrame(frame);
    indicator.hidden = true;
  }

  function endDrag(): void {
    dragged?.classList.remove("is-dragged");
    dragged = null;
    hideIndicator();
  }

  function showIndicator(event: DragEvent): void {
    // A collapsed range can have no rectangle, for example in an empty element; the indicator is
    // then hidden.
    const [line] = dropPoint(page, event).getClientRects();
    const paper = indicator.parentElement?.getBoundingClientRect();
    indicator.hidden = !line;
    if (!line || !paper) return;
    // Both rectangles are relative to the viewport, so the difference is the offset within the
    // parent: a line at 340 in a parent at 100 gives 240px.
    indicator.style.translate = `${line.left - paper.left}px ${line.top - paper.top}px`;
    indicator.style.height = `${line.height}px`;
  }

  function start({ target, dataTransfer }: DragEvent): void {
    dragged = closest(target as Node, VARIABLE);
    if (!dragged || !dataTransfer) return;
    dataTransfer.setData("text/plain", dragged.textContent);
    dataTransfer.effectAllowed = "move";
    dataTransfer.setDragImage(blankImage, 0, 0);
    dragged.classList.add("is-dragged");
  }

  function over(event: DragEvent): void {
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = dragged ? "move" : "none";
    // At most one frame is pending, so several events before a repaint measure the layout once.
    cancelAnimationFrame(frame);
    if (dragged) frame = requestAnimationFrame(() => showIndicator(event));
  }

  function drop(event: DragEvent): void {
    event.preventDefault();
    // `endDrag` clears `dragged`, so the variable is kept here first.
    const variable = dragged;
    endDrag();
    if (!variable) return;
    const point = dropPoint(page, event);
    editor.run(() => {
      // Read before the insertion, which takes the variable out of this parent.
      const origin = variable.parentElement;
      point.insertNode(variable);
      // A line that held only the variable stays as an empty line.
      if (origin?.matches("p, li, td") && !origin.textContent && !origin.firstElementChild) {
        origin.append(create("br"));
      }
      caretAfter(variable);
    });
  }

  page.addEventListener("dragstart", start, { signal });
  page.addEventListener("dragover", over, { signal });
  // This also fires between elements inside the page; the next `dragover` shows the indicator
  // again.
  page.addEventListener("dragleave", hideIndicator, { signal });
  page.addEventListener("drop", drop, { signal });
  page.addEventListener("dragend", endDrag, { signal });
}
