/** Every feature's texts, by folder. Only the guide loads this: it names controls by their real labels. */
import type { Dictionaries } from "../features/guide/labels.ts";
import { texts as app } from "./texts.ts";

const features = import.meta.glob<Dictionaries[string]>("../features/*/texts.ts", {
  eager: true,
  import: "texts",
});

export const dictionaries: Dictionaries = {
  app,
  ...Object.fromEntries(
    Object.entries(features).map(([path, texts]) => [path.split("/")[2] ?? path, texts] as const),
  ),
};
