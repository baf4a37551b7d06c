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

/** Rejects if the file can't be read or holds no picture. */
export async function readImage(file: File): Promise<HTMLImageElement> {
  const src = await new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(reader.result as string));
    reader.addEventListener("error", () => reject(new Error("unreadable file")));
    reader.readAsDataURL(file);
  });
  const style = "display: block; width: 300px; height: auto; max-width: 100%;";
  const image = create("img", { src, alt: file.name, draggable: "false", style });
  await image.decode();
  return image;
}

export function insertImageAtCaret(range: Range, image: HTMLImageElement): void {
  const attributes = {
    class: "resizable-img-container",
    contenteditable: "false",
    style: "display: inline-block; position: relative; max-width: 100%; vertical-align: bottom;",
  };
  const container = create("span", attributes, image);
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
    const width = Math.max(MIN_WIDTH_PX, Math.round(startWidth + clientX - press.clientX));
    image.style.width = `${width}px`;
  };
  handle.setPointerCapture(press.pointerId);
  handle.addEventListener("pointermove", resize);
  handle.addEventListener(
    "lostpointercapture",
    () => handle.removeEventListener("pointermove", resize),
    { once: true },
  );
}
