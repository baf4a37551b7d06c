/**
 * Lists show only the start of a long text. The database cuts it, so that a list of many long texts
 * never fills the process's memory.
 */
import { CUT_MARK } from "@quorvex/contracts/workspace";
import { type Desktop, needs } from "../../core/access/clientRevision.ts";

/** For a projection. One character more than is shown tells a cut text from a whole one. */
export const startOf = (field: string, length: number) => ({ $substrCP: [field, 0, length + 1] });

/** For a projection: the last `count` items of a list that may be missing. */
export const latest = (field: string, count: number) => ({
  $slice: [{ $ifNull: [field, []] }, -count],
});

/** The text as the list shows it. */
export function cutAt(length: number, text: string): string {
  const characters = Array.from(text);
  return characters.length > length ? characters.slice(0, length).join("") + CUT_MARK : text;
}

/**
 * An older desktop edits the text that the list gave it. Where it sends the mark of a cut text back, the
 * stored rest takes the mark's place.
 */
export function withRest(
  desktop: Desktop,
  typed: string | undefined,
  { stored, shown }: { stored: string; shown: number },
): string | undefined {
  const place = typed?.lastIndexOf(CUT_MARK) ?? -1;
  const rest = Array.from(stored).slice(shown).join("");
  // The stored text itself can contain the mark.
  const isCut = typed !== stored && place >= 0 && rest !== "";
  if (!typed || !isCut || !needs(desktop, "editsFromList")) return typed;
  return typed.slice(0, place) + rest + typed.slice(place + CUT_MARK.length);
}
