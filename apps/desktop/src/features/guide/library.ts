/*
 * Joins the guide's topics, labels and search into one library and hands it to components through
 * a React context. A provider must stand above each caller of `useLibrary`.
 */
import { createContext, use } from "react";
import { GUIDE_GLOSSARY } from "./content/glossary.ts";
import { GUIDE_SYNONYMS } from "./content/synonyms.ts";
import { GUIDE_TOPICS } from "./content/topics.ts";
import { createLabels, type Dictionaries } from "./labels.ts";
import { createSearch } from "./search/search.ts";

/** The topics with their labels and search index. Build it once: indexing reads every topic. */
export function createLibrary(dictionaries: Dictionaries) {
  const labels = createLabels(dictionaries, GUIDE_GLOSSARY);
  // Gives undefined both for an unknown id and for a topic that isn't ready.
  const readyTopic = (id: string) =>
    GUIDE_TOPICS.find((topic) => topic.id === id && topic.status === "ready");
  return { ...labels, ...createSearch(GUIDE_TOPICS, GUIDE_SYNONYMS, labels), readyTopic };
}

export type Library = ReturnType<typeof createLibrary>;

/**
 * Null marks a missing provider, which `useLibrary` turns into an error.
 */
export const LibraryContext = createContext<Library | null>(null);

export function useLibrary(): Library {
  const library = use(LibraryContext);
  if (!library) throw new Error("useLibrary must be used within the guide");
  return library;
}
