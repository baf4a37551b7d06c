const MAX_NAME_LENGTH = 80;
const MAX_PARAGRAPH_LENGTH = 60;

export function pdfFileName(candidate: string, defaultName: string): string {
  const name = candidate
    .replaceAll(/[\\/:*?"<>|\n\r\t]/gu, "")
    .replaceAll(/\s+/gu, " ")
    .trim()
    .slice(0, MAX_NAME_LENGTH);
  return `${name || defaultName}.pdf`;
}

/** What names a document that has no title yet: its first heading, else its first paragraph. */
export function openingWords(page: HTMLElement): string {
  const textOf = (selector: string) => page.querySelector(selector)?.textContent.trim() ?? "";
  return textOf("h1, h2, h3, h4, h5, h6") || textOf("p").slice(0, MAX_PARAGRAPH_LENGTH);
}
