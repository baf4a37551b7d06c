/** Job titles that company directors give themselves. */

const TITLES = [
  /^(?:(?:company|managing|executive|finance|financial|operations|commercial|technical|sales)\s+)?director$/iu,
  /^(?:(?:company|business|shop)\s+)?owner$/iu,
  /^(?:(?:şirket\s+)?direktörü?|şirket\s+müdürü)$/iu,
  /^(?:(?:(?:şirket|işletme|dükk[aâ]n|restoran)\s+)?sahibi|patron)$/iu,
];

/**
 * Whether to ask about a directorship: true for "Managing director", "CTO (director)" and "Owner and florist", but neither for
 * "Funeral director" nor for "PA to the director".
 */
export function mayBeDirector(jobTitle: string): boolean {
  // The flag `i` doesn't know that "İ" is a capital "i".
  const parts = jobTitle.replaceAll("İ", "i").split(/[/&,()-]|\b(?:and|ve)\b/iu);
  return parts.some((part) => TITLES.some((title) => title.test(part.trim())));
}
