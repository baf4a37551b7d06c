/** Sanitises HTML by building a new tree from what a profile allows. The parsed tree is never edited. */
import {
  type DefaultTreeAdapterTypes as Tree,
  defaultTreeAdapter as tree,
  parseFragment,
  serialize,
} from "parse5";
import { MAX_DEPTH } from "./complexity.ts";
import { isSafeCss, type Profile } from "./profiles.ts";

type Attribute = Tree.Element["attrs"][number];

const CONTROL = /\p{Cc}/u;
/** Control characters other than white space, which is harmless and common in an image's data URL. */
const HARD_CONTROL = /[^\P{Cc}\s]/u;

function mayStay(tag: string, { name, value }: Attribute, profile: Profile): boolean {
  if (!profile.attr(name) || name.startsWith("on")) return false;
  switch (name) {
    case "href":
      return profile.placeholder(value) || (profile.href(value) && !CONTROL.test(value));
    case "src":
      return (
        tag === "img" &&
        (profile.placeholder(value) || (profile.src(value) && !HARD_CONTROL.test(value)))
      );
    case "style":
      return isSafeCss(value);
    default:
      return true;
  }
}

/** Forced attributes: a button never submits a form, and a linked page gets no `window.opener`. */
const BUTTON = [{ name: "type", value: "button" }];
const LINK = [
  { name: "target", value: "_blank" },
  { name: "rel", value: "noopener noreferrer" },
];

/** A copy of the element with its allowed attributes; null for an image without an allowed source. */
function copyOf({ tagName, namespaceURI, attrs }: Tree.Element, profile: Profile) {
  const kept = attrs.filter((attribute) => mayStay(tagName, attribute, profile));
  const has = (name: string): boolean => kept.some((attribute) => attribute.name === name);
  if (tagName === "img" && !has("src")) return null;
  if (tagName === "button") kept.push(...BUTTON);
  if (tagName === "a" && has("href")) kept.push(...LINK);
  return tree.createElement(tagName, namespaceURI, kept);
}

function withoutComments(css: string): string {
  return css.replaceAll(/\/\*[^]*?(\*\/|$)/gu, (comment, end: string) => (end ? " " : comment));
}

/** A copy of the style sheet; null when it is unsafe. No comment survives: one could hide unsafe CSS. */
function copyOfStyle({ tagName, namespaceURI, childNodes }: Tree.Element, profile: Profile) {
  const text = childNodes.map((node) => (tree.isTextNode(node) ? node.value : "")).join("");
  const css = profile.stripsCssComments ? withoutComments(text) : text;
  if (css.includes("<") || !isSafeCss(css)) return null;
  const style = tree.createElement(tagName, namespaceURI, []);
  tree.insertText(style, css);
  return style;
}

function rebuild(input: Tree.DocumentFragment, profile: Profile): Tree.DocumentFragment {
  const output = tree.createDocumentFragment();
  const waiting: { node: Tree.ChildNode; parent: Tree.ParentNode }[] = [];
  const take = ({ childNodes }: Tree.ParentNode, parent: Tree.ParentNode): void => {
    const children = childNodes.map((node) => ({ node, parent }));
    // Older phones, which open the document site too, have no toReversed.
    children.reverse();
    for (const child of children) waiting.push(child);
  };
  take(input, output);
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { node, parent } = next;
    if (tree.isTextNode(node)) tree.insertText(parent, node.value);
    if (!tree.isElementNode(node) || profile.drop.has(node.tagName)) continue;
    if (!profile.keep.has(node.tagName)) {
      take(node, parent);
      continue;
    }
    const isStyle = node.tagName === "style";
    const copy = isStyle ? copyOfStyle(node, profile) : copyOf(node, profile);
    if (!copy) continue;
    tree.appendChild(parent, copy);
    if (!isStyle) take(node, copy);
  }
  return output;
}

class TooManyElements extends Error {}

/**
 * Limits the elements that the parser may create. It repeats unclosed formatting elements in every
 * later block, so a few kilobytes can produce millions. Ordinary HTML stays well below the limit.
 */
function boundedTree(html: string): typeof tree {
  let left = html.length / 2 + MAX_DEPTH;
  return {
    ...tree,
    createElement(...element) {
      left -= 1;
      if (left < 0) throw new TooManyElements();
      return tree.createElement(...element);
    },
  };
}

/** Sanitises input that passed `tooComplex`. Returns null if that estimate was wrong. */
export function rebuildWith(profile: Profile, html: string): string | null {
  try {
    return serialize(rebuild(parseFragment(html, { treeAdapter: boundedTree(html) }), profile));
  } catch (error) {
    if (error instanceof TooManyElements) return null;
    throw error;
  }
}
