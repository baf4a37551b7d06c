/** The words inside HTML, to tell whether it has any. Entities other than `&nbsp;` are not decoded. */
export function textOf(html: string): string {
  return html
    .replaceAll(/<[^>]*>|&nbsp;/giu, " ")
    .replaceAll(/\s+/gu, " ")
    .trim();
}
