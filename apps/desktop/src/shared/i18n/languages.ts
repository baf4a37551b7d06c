/** Each language under its own name, whatever the current one is. */
export const LANGUAGES = [
  { value: "tr", label: "Türkçe" },
  { value: "en", label: "English" },
] as const;
