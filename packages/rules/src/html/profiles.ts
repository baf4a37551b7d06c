/** The sanitiser's allow-lists: "rich" for documents and payslips, "mail" for mails and news. */

export interface Profile {
  /** Elements removed together with their content. */
  drop: ReadonlySet<string>;
  /** Elements that are kept. Any other element is replaced by its content. */
  keep: ReadonlySet<string>;
  attr(name: string): boolean;
  href(address: string): boolean;
  src(address: string): boolean;
  /** True for a variable that will be replaced by a URL later. */
  placeholder(address: string): boolean;
  /** Without this, a style sheet that holds a comment is removed whole. */
  stripsCssComments?: boolean;
}

const words = (text: string): readonly string[] => text.split(" ");

/**
 * Scripts, embedded pages, and elements that browsers parse differently depending on context (mutation
 * XSS).
 */
const DROPPED = words(
  "applet audio base canvas embed frame frameset iframe input link math meta noembed noframes noscript object option param plaintext script select svg template textarea title video xmp",
);
const TEXT_ELEMENTS = words(
  "a abbr address article aside b blockquote br caption center cite code col colgroup dd del dfn div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hr i img ins kbd li main mark ol p pre q s samp section small span strike strong sub sup table tbody td tfoot th thead time tr tt u ul var wbr",
);
const TEXT_ATTRIBUTES = words(
  "align alt bgcolor border cellpadding cellspacing class color colspan dir face height href lang reversed rowspan scope size span src start style title valign value width",
);

/** Attributes that the document editor adds to identify its own elements. */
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
  stripsCssComments: true,
};

/** For the public document site: a shared document must never show a form on the site's address. */
export const SHARED_DOCUMENT: Profile = {
  ...RICH,
  drop: new Set([...DROPPED, "button"]),
  attr: (name) => RICH.attr(name) && name !== "contenteditable" && name !== "draggable",
  stripsCssComments: false,
};

export const MAIL: Profile = {
  drop: new Set([...DROPPED, "style"]),
  keep: new Set(TEXT_ELEMENTS),
  attr: (name) => textAttributes.has(name),
  href: (address) => /^(?:https:|mailto:)/iu.test(address),
  src: (address) => /^https:/iu.test(address),
  placeholder: never,
};

/** For drafts, whose URLs may be variables. */
export const MAIL_DRAFT: Profile = {
  ...MAIL,
  placeholder: (address) => /^\{\{\w+\}\}$/u.test(address),
};

/** CSS that could load a resource, run code, or disguise either. */
const UNSAFE_CSS =
  /url\s*\(|image-set|cross-fade|element\s*\(|src\s*\(|expression\s*\(|javascript:|@import|@font-face|behavior\s*:|-moz-binding|\\|\/\*/iu;

export function isSafeCss(css: string): boolean {
  return !UNSAFE_CSS.test(css);
}
