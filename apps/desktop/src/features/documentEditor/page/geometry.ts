/** The area that the server's printer fills on an A4 sheet, inside its margins. */
export const TEXT_WIDTH_PX = 618;
export const TEXT_HEIGHT_PX = 930;

export const MM_TO_PX = 96 / 25.4;
export const A4_HEIGHT_MM = TEXT_HEIGHT_PX / MM_TO_PX;
/** The tinted band on either side of a page break. */
export const MARGIN_MM = 2.5;

export function pageCountOf(contentHeightPx: number): number {
  return Math.max(1, Math.ceil(contentHeightPx / TEXT_HEIGHT_PX));
}
