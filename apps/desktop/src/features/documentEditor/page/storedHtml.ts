/** The two directions between the editable page and the HTML that is stored and printed. */
import { RICH } from "@quorvex/rules/html/profiles";
import createPurifier from "dompurify";
import { parseBody } from "../printHtml.ts";
import { tidyBlocks } from "./blocks.ts";
import { CONTROLS } from "./controls.ts";
import { addLook, removeLook } from "./look.ts";

/** White space and line breaks are left as they are: the browser keeps empty lines with them. */
export function serialise(page: HTMLElement): string {
  // A document that isn't shown loads no pictures, which the browser refuses while the page is being left.
  const copy = document.implementation.createHTMLDocument().importNode(page, true);
  for (const control of copy.querySelectorAll(CONTROLS)) control.remove();
  for (const element of copy.querySelectorAll("[style='']")) element.removeAttribute("style");
  tidyBlocks(copy);
  // Parsed once here, so that nesting which a parser corrects is stored in its corrected form.
  const body = parseBody(copy.innerHTML);
  body.className = "page-content";
  addLook(body);
  return body.innerHTML;
}

/** The server has cleaned the HTML, but lets through style sheets, which would restyle the app. */
export function loadInto(page: HTMLElement, html: string): void {
  const clean = createPurifier(window).sanitize(html, {
    ALLOWED_TAGS: [...RICH.keep].filter((tag) => tag !== "style"),
    ADD_ATTR: ["contenteditable", "target"],
    RETURN_DOM_FRAGMENT: true,
  });
  page.replaceChildren(clean ?? "");
  for (const control of page.querySelectorAll(CONTROLS)) control.remove();
  tidyBlocks(page);
  removeLook(page);
}
