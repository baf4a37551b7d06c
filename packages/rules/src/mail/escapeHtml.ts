const ENTITIES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

/** Makes a value safe as element content and inside a quoted attribute. */
export function escapeHtml(value: string | number | null | undefined): string {
  return String(value ?? "").replaceAll(/[&<>"']/gu, (character) => ENTITIES[character] ?? "");
}
