/** Lower case with every Turkish form of "i" made plain, so that "ismail" finds "İsmail" and "isik" finds "Işık". */
function fold(text: string): string {
  return text
    .toLowerCase()
    .normalize("NFD")
    .replace(/[\u0300-\u036F]/gu, "")
    .replaceAll("ı", "i");
}

export function matchesSearch(text: string, search: string): boolean {
  return fold(text).includes(fold(search.trim()));
}
