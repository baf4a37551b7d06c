import { highlightParts } from "./search/highlight.ts";
import type { Expansion } from "./search/search.ts";

/** Shows `<b>` marks as bold. Any other markup stays text. */
export function Rich({ text }: { text: string }) {
  // `split` puts what the group captured at the odd places.
  return text.split(/<b>(.*?)<\/b>/u).map((piece, place) =>
    place % 2 === 1 ? (
      <strong key={place} className="font-semibold text-ink">
        {piece}
      </strong>
    ) : (
      piece
    ),
  );
}

export function Marked({ text, query }: { text: string; query: Expansion | undefined }) {
  return highlightParts(text.replaceAll(/<\/?b>/gu, ""), query).map((piece, place) =>
    piece.hit ? (
      <mark key={place} className="rounded-sm bg-accent-soft text-accent-ink">
        {piece.text}
      </mark>
    ) : (
      piece.text
    ),
  );
}
