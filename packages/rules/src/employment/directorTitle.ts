/** Job titles that company directors give themselves. */
import { foldText } from "../text/search.ts";

/** As `foldText` writes them. */
const TITLES = [
  /^(?:(?:company|managing|executive|finance|financial|operations|commercial|technical|sales)\s+)?director$/u,
  /^(?:(?:company|business|shop)\s+)?owner$/u,
  /^(?:(?:sirket\s+)?direktoru?|sirket\s+muduru)$/u,
  /^(?:(?:(?:sirket|isletme|dukkan|restoran)\s+)?sahibi|patron)$/u,
];

/**
 * Whether to ask about a directorship: true for "Managing director", "CTO (director)" and "Owner and florist", but neither for
 * "Funeral director" nor for "PA to the director".
 */
export function mayBeDirector(jobTitle: string): boolean {
  const parts = foldText(jobTitle).split(/[/&,()-]|\b(?:and|ve)\b/u);
  return parts.some((part) => TITLES.some((title) => title.test(part.trim())));
}
