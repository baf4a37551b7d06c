export type Locale = "tr" | "en";

function defaultLocale(): Locale {
  return process.env.NEXT_PUBLIC_DEFAULT_LANG === "en" ? "en" : "tr";
}

/** Only the first entry counts. */
export function parseLocaleFromAcceptLanguage(header?: string | null): Locale {
  const first = (header ?? "").trim().toLowerCase();
  if (first.startsWith("tr")) return "tr";
  return first.startsWith("en") ? "en" : defaultLocale();
}

/** Fills the first `{name}` of each value. A placeholder without a value stays as it is. */
export function t(template: string, values: Record<string, string | number>): string {
  return Object.entries(values).reduce(
    // A function, because a replacement text would give "$&" in a company's name a meaning.
    (text, [name, value]) => text.replace(`{${name}}`, () => String(value)),
    template,
  );
}
