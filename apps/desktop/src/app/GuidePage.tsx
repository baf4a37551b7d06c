/*
 * Renders the guide with a library that is built once, when this module loads.
 */
import { Guide } from "../features/guide/Guide.tsx";
import { createLibrary } from "../features/guide/library.ts";
import { dictionaries } from "./dictionaries.ts";

const library = createLibrary(dictionaries);

export default function GuidePage() {
  return <Guide library={library} />;
}
