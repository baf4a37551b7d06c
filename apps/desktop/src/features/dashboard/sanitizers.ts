import { isSafeCss, MAIL } from "@quorvex/rules/html/profiles";
import type { Config, DOMPurify } from "dompurify";

const PLAIN: Config = {
  ALLOWED_TAGS: ["a", "b", "br", "em", "i", "li", "ol", "p", "span", "strong", "u", "ul"],
  ALLOWED_ATTR: ["href"],
  ALLOW_DATA_ATTR: false,
};
const RICH: Config = {
  ALLOWED_TAGS: [...MAIL.keep],
  ALLOWED_ATTR: ["href", "src", "alt", "title", "style", "colspan", "rowspan", "width", "height"],
  ALLOW_DATA_ATTR: false,
};

const hooked = new WeakSet<DOMPurify>();

/** The server has cleaned this HTML already; the client doesn't rely on that. */
export function makeSanitizers(purifier: DOMPurify) {
  if (purifier.isSupported && !hooked.has(purifier)) {
    hooked.add(purifier);
    purifier.addHook("uponSanitizeAttribute", (_element, attribute) => {
      if (attribute.attrName === "style" && !isSafeCss(attribute.attrValue))
        attribute.keepAttr = false;
    });
  }
  const under = (profile: Config) => (html?: string | null) =>
    html ? purifier.sanitize(html, profile) : "";
  return { safeHtml: under(PLAIN), safeRichHtml: under(RICH) };
}
