/** Job titles that company directors give themselves. */

const TITLES = [
  /^(?:(?:company|managing|executive|finance|financial|operations|commercial|technical|sales)\s+)?director$/iu,
  /^(?:(?:company|business|shop)\s+)?owner$/iu,
  /^(?:şirket\s+)?(?:direktörü?|müdürü)$/iu,
  /^(?:(?:şirket|[iİ]şletme|restoran|dükkan)\s+sahibi|patron)$/iu,
];

/**
 * Whether to ask about a directorship: true for "Managing director", "CTO (director)" and "Owner and florist", but neither for
 * "Funeral director" nor for "PA to the director".
 */
export function mayBeDirector(jobTitle: string): boolean {
  const parts = jobTitle.split(/[/&,()-]|\band\b/iu);
  return parts.some((part) => TITLES.some((title) => title.test(part.trim())));
}
