/** Stored document HTML, made ready for the server's printer. Doesn't load the editor. */
import { inlineFamily } from "./fonts.ts";

const MAX_VALUE_LENGTH = 1000;

/** An inert document: it runs no script and loads nothing. */
export function parseBody(html: string): HTMLElement {
  return new DOMParser().parseFromString(`<!doctype html><body>${html}`, "text/html").body;
}

export function printedValue(value: string): string {
  const cut = value.length > MAX_VALUE_LENGTH ? `${value.slice(0, MAX_VALUE_LENGTH)}...` : value;
  return cut.replaceAll(/[<>]/gu, "");
}

/** Each value becomes plain text, so it prints like the text around it. */
function processVariables(container: HTMLElement): void {
  for (const variable of container.querySelectorAll<HTMLElement>(".variable-highlight")) {
    variable.replaceWith(printedValue(variable.dataset["value"] ?? ""));
  }
}

export function pdfHtmlFromDocument(html: string): string {
  const body = parseBody(html);
  for (const button of body.querySelectorAll(".company-card-delete, .product-card-delete")) {
    button.remove();
  }
  processVariables(body);
  for (const element of body.querySelectorAll<HTMLElement>("[class*='font-[']")) {
    const family = inlineFamily(element.className);
    if (family && !element.style.fontFamily) element.style.fontFamily = family;
  }
  return body.innerHTML;
}
