/**
 * The editor styles its documents with utility classes. The PDF printer compiles the classes that a
 * document uses; this does the same, so that the page and the PDF look alike whatever the editor writes.
 */
import { isSafeCss } from "@quorvex/rules/html/profiles";
import { compile } from "tailwindcss";

const MAX_CLASSES = 1000;
const MAX_CLASS_LENGTH = 120;

/** A class can hold any CSS value in square brackets, with "_" for a space. */
function isSafeClass(name: string): boolean {
  return (
    name.length <= MAX_CLASS_LENGTH && !name.includes("<") && isSafeCss(name.replaceAll("_", " "))
  );
}

function classesIn(html: string): string[] {
  const names = [...html.matchAll(/\sclass="([^"]*)"/gu)].flatMap(([, list = ""]) =>
    list.replaceAll("&amp;", "&").split(/\s+/u),
  );
  return [...new Set(names)].filter((name) => name && isSafeClass(name)).slice(0, MAX_CLASSES);
}

/** Browsers ignore `@property` inside a shadow root, so its initial values become ordinary rules. */
function initialValuesOf(css: string): string {
  const values = [...css.matchAll(/@property (--[\w-]+) \{[^}]*?initial-value: ([^;]+);/gu)];
  return values.map(([, name, value]) => `${name}:${value}`).join(";");
}

export async function utilityCssFor(html: string): Promise<string> {
  const classes = classesIn(html);
  if (classes.length === 0) return "";
  // A compiler remembers every class that it has seen, so each document gets its own.
  const compiler = await compile(
    `@layer theme{${process.env.UTILITY_THEME_CSS ?? ""}} @layer utilities{@tailwind utilities;}`,
  );
  const css = compiler.build(classes);
  return `@layer base{*,::before,::after{${initialValuesOf(css)}}}${css}`;
}
