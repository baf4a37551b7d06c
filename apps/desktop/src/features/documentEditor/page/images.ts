/*
 * Checks a picture file, reads it into an image whose source is a data URL, puts it at the caret
 * and lets a handle change its width. A chosen file goes through `readImage` and then
 * `insertImageAtCaret`, while a pasted picture is rebuilt by `copyOfOwnImage`. Both ways end in
 * the same wrapper and start from the same base style.
 */
import { MAX_HTML_CHARS } from "@quorvex/rules/html/complexity";
import { caretAfter, create } from "./dom.ts";

/** The server drops every other kind. */
export const IMAGE_TYPES = ["image/png", "image/jpeg", "image/gif", "image/webp"];
const MIN_WIDTH_PX = 50;

export function imageProblem({ type, size }: Pick<File, "type" | "size">) {
  if (!IMAGE_TYPES.includes(type)) return "wrongType";
  // Base64 takes four characters for three bytes.
  return (size * 4) / 3 > MAX_HTML_CHARS ? "tooLarge" : null;
}

function newImage(src: string, alt: string): HTMLImageElement {
  const style = "display: block; width: 300px; height: auto; max-width: 100%;";
  return create("img", { src, alt, draggable: "false", style });
}

/** Rejects if the file can't be read or holds no picture. */
export async function readImage(file: File): Promise<HTMLImageElement> {
  const src = await new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(reader.result as string));
    reader.addEventListener("error", () => reject(new Error("unreadable file")));
    reader.readAsDataURL(file);
  });
  const image = newImage(src, file.name);
  // Waits until the picture can be drawn, so a file with broken contents rejects here, before
  // anything reaches the page.
  await image.decode();
  return image;
}

function resizable(image: HTMLImageElement): HTMLElement {
  const attributes = {
    class: "resizable-img-container",
    contenteditable: "false",
    style: "display: inline-block; position: relative; max-width: 100%; vertical-align: bottom;",
  };
  return create("span", attributes, image);
}

/** An image of the editor, made anew from a pasted one. Null for any other, such as a web page's. */
export function copyOfOwnImage(container: Element): HTMLElement | null {
  const pasted = container.querySelector("img");
  const src = pasted?.getAttribute("src") ?? "";
  if (!pasted || !IMAGE_TYPES.some((type) => src.startsWith(`data:${type};base64,`))) return null;
  const image = newImage(src, pasted.alt);
  // Only a plain pixel width is carried over: "240px" stays, while "50%" leaves the 300px of
  // `newImage`.
  if (/^[\d.]+px$/u.test(pasted.style.width)) image.style.width = pasted.style.width;
  return resizable(image);
}

export function insertImageAtCaret(range: Range, image: HTMLImageElement): void {
  const container = resizable(image);
  // Selected text is kept, because the image goes in after its end.
  range.collapse(false);
  range.insertNode(container);
  caretAfter(container);
}

/** Follows the pointer sideways until it is released. */
export function startResize(handle: HTMLElement, press: PointerEvent): void {
  const image = handle.parentElement?.querySelector("img");
  if (!image) return;
  const startWidth = image.offsetWidth;
  const resize = ({ clientX }: PointerEvent) => {
    // For a 300px image pressed at x = 400, a move to 340 gives 240px. A move to 100 would give 0,
    // so the width stops at 50px.
    const width = Math.max(MIN_WIDTH_PX, Math.round(startWidth + clientX - press.clientX));
    image.style.width = `${width}px`;
  };
  // Capture keeps the moves coming when the pointer leaves the handle. Losing it, on release or
  // cancel, ends the resize.
  handle.setPointerCapture(press.pointerId);
  handle.addEventListener("pointermove", resize);
  handle.addEventListener(
    "lostpointercapture",
    () => handle.removeEventListener("pointermove", resize),
    { once: true },
  );
}
