/** JSON and XML files. */
import { extractXMLData } from "./govTalk.ts";
import { parseXml } from "./xml.ts";

const SAMPLE_LENGTH = 500;

/** Drops a byte-order mark and replaces what isn't UTF-8. */
export function decodeText(bytes: Uint8Array): string {
  return new TextDecoder().decode(bytes);
}

function sampleOf(text: string): string {
  return text.length > SAMPLE_LENGTH ? `${text.slice(0, SAMPLE_LENGTH)}...` : text;
}

export function analyzeJSONStructure(value: unknown) {
  if (Array.isArray(value)) {
    const items: unknown[] = value;
    const itemTypes = [...new Set(items.map((item) => typeof item))];
    return { type: "array", length: items.length, itemTypes, sampleItems: items.slice(0, 3) };
  }
  if (typeof value !== "object" || value === null) return { type: typeof value, value };
  const kinds = Object.entries(value).map(([key, item]) => [key, typeof item] as const);
  return { type: "object", keys: Object.keys(value), keyTypes: Object.fromEntries(kinds) };
}

export function processJSON(bytes: Uint8Array) {
  const text = decodeText(bytes);
  return { text, structure: analyzeJSONStructure(JSON.parse(text)) };
}

export function previewJSON(bytes: Uint8Array) {
  const { text, structure } = processJSON(bytes);
  return { type: "json" as const, structure, sample: sampleOf(text) };
}

export function previewXML(bytes: Uint8Array) {
  const text = decodeText(bytes);
  const root = parseXml(text).firstElementChild;
  return {
    type: "xml" as const,
    rootElement: root?.tagName ?? "unknown",
    attributes: Array.from(root?.attributes ?? [], ({ name, value }) => ({ name, value })),
    childCount: root?.childElementCount ?? 0,
    sample: sampleOf(text),
  };
}

export function processXML(bytes: Uint8Array) {
  const text = decodeText(bytes);
  return { text, xmlData: extractXMLData(text) };
}
