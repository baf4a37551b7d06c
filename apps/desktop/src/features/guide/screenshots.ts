import type { Theme } from "../../shared/theme/theme.tsx";

/** `./dev guide` takes these from the demonstration data. */
const FILES = import.meta.glob<string>("./screenshots/*.webp", {
  eager: true,
  query: "?url",
  import: "default",
});

export function screenshotUrl(name: string, theme: Theme): string | undefined {
  return FILES[`./screenshots/${name}-${theme}.webp`];
}
