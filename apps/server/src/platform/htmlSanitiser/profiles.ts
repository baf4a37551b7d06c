/** What may stand in the HTML of documents and payslips ("rich") and in that of mails and news ("mail"). */

export interface Profile {
  /** Elements that go with all that is in them. */
  drop: ReadonlySet<string>;
  /** Elements that stay; of all others only the content does. */
  keep: ReadonlySet<string>;
  attr(name: string): boolean;
  href(address: string): boolean;
  src(address: string): boolean;
  /** A variable that stands for an address which comes later. */
  placeholder(address: string): boolean;
}

const words = (text: string): readonly string[] => text.split(" ");

/** Besides scripts and other pages, what a browser reads differently when it meets it in another place. */
const DROPPED = words(
  "applet audio base canvas embed frame frameset iframe input link math meta noembed noframes noscript object option param plaintext script select svg template textarea title video xmp",
);
const TEXT_ELEMENTS = words(
  "a abbr address article aside b blockquote br caption center cite code col colgroup dd del dfn div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hr i img ins kbd li main mark ol p pre q s samp section small span strike strong sub sup table tbody td tfoot th thead time tr tt u ul var wbr",
);
const TEXT_ATTRIBUTES = words(
  "align alt bgcolor border cellpadding cellspacing class color colspan dir face height href lang reversed rowspan scope size span src start style title valign value width",
);

/** What the document editor adds to find its own parts again. */
const EDITOR_ATTRIBUTES = words("contenteditable draggable id role");
const isEditorAttribute = (name: string): boolean => /^(?:aria|data)-[\w.-]+$/u.test(name);

const never = (): boolean => false;
const textAttributes = new Set(TEXT_ATTRIBUTES);
const richAttributes = new Set([...TEXT_ATTRIBUTES, ...EDITOR_ATTRIBUTES]);

export const RICH: Profile = {
  drop: new Set(DROPPED),
  keep: new Set([...TEXT_ELEMENTS, "button", "label", "nav", "style"]),
  attr: (name) => richAttributes.has(name) || isEditorAttribute(name),
  href: (address) => /^(?:https?:|mailto:|tel:|#)/iu.test(address),
  src: (address) => /^(?:https:|data:image\/(?:png|jpe?g|gif|webp);base64,)/iu.test(address),
  placeholder: never,
};

export const MAIL: Profile = {
  drop: new Set([...DROPPED, "style"]),
  keep: new Set(TEXT_ELEMENTS),
  attr: (name) => textAttributes.has(name),
  href: (address) => /^(?:https:|mailto:)/iu.test(address),
  src: (address) => /^https:/iu.test(address),
  placeholder: never,
};

/** A mail that is still a draft. */
export const MAIL_DRAFT: Profile = {
  ...MAIL,
  placeholder: (address) => /^\{\{\w+\}\}$/u.test(address),
};

/** Style that could load something, run something, or hide that it does. */
const UNSAFE_CSS =
  /url\s*\(|image-set|cross-fade|element\s*\(|src\s*\(|expression\s*\(|javascript:|@import|@font-face|behavior\s*:|-moz-binding|\\|\/\*/iu;

export function isSafeCss(css: string): boolean {
  return !UNSAFE_CSS.test(css);
}
