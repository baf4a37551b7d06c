/** Reading XML by local name, in any namespace. A path "A/B" is the first B at any depth in the first A. */

type Parent = Document | Element | undefined;

/** Never throws: for malformed XML the browser returns the part before the fault. */
export function parseXml(text: string): Document {
  return new DOMParser().parseFromString(text, "application/xml");
}

export function first(parent: Parent, path: string): Element | undefined {
  const [name = "", ...rest] = path.split("/");
  const found = parent?.getElementsByTagNameNS("*", name)[0];
  return rest.length === 0 ? found : first(found, rest.join("/"));
}

export function all(parent: Parent, name: string): Element[] {
  return Array.from(parent?.getElementsByTagNameNS("*", name) ?? []);
}

export function textAt(parent: Parent, path: string): string {
  return first(parent, path)?.textContent ?? "";
}

export function textsOf(parent: Parent, name: string): string[] {
  return all(parent, name).map((element) => element.textContent);
}

/** The text at each path, under the same keys; "" where the element is missing. */
export function fieldsAt<Name extends string>(parent: Parent, paths: Record<Name, string>) {
  const entries = Object.entries<string>(paths).map(([name, path]) => [name, textAt(parent, path)]);
  return Object.fromEntries(entries) as Record<Name, string>;
}

/** A record that exists only if its element does. */
export function recordAt<Fields>(parent: Parent, path: string, read: (element: Element) => Fields) {
  const element = first(parent, path);
  return element && read(element);
}
