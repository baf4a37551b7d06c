/** Why a file of earlier pay is refused as a whole; its rows have codes of their own. */
import type { Refusal } from "@quorvex/contracts/refusal";

/**
 * `code` is left out because each entry of REFUSALS has its code as its key.
 */
interface FileRefusal extends Omit<Refusal, "code"> {
  status: 400 | 413 | 422;
}

/**
 * `satisfies` checks each entry against FileRefusal, while `as const` keeps the keys as literal
 * types for HistoryCode. The "2 MB" in both texts is written by hand and has to follow MAX_CHARS
 * in readHistory.ts.
 */
const REFUSALS = {
  HOLIDAY_HISTORY_EMPTY: {
    status: 400,
    tr: "Dosyada satır yok",
    en: "The file has no rows",
  },
  HOLIDAY_HISTORY_TOO_LARGE: {
    status: 413,
    tr: "Dosya çok büyük (en çok 2 MB)",
    en: "The file is too large (2 MB at most)",
  },
  HOLIDAY_HISTORY_TOO_MANY_ROWS: {
    status: 400,
    tr: "Çok fazla satır",
    en: "Too many rows",
  },
  HOLIDAY_HISTORY_PARSE: {
    status: 400,
    tr: "Dosya CSV olarak okunamadı",
    en: "The file could not be read as CSV",
  },
  HOLIDAY_HISTORY_COLUMNS: {
    status: 400,
    tr: "Sütunlar şablondakiyle aynı olmalı (Payroll ID ya da NINO, Week starting, Hours, Pay)",
    en: "The columns must be the template's (Payroll ID or NINO, Week starting, Hours, Pay)",
  },
  HOLIDAY_HISTORY_INVALID: {
    status: 422,
    tr: "Dosyada düzeltilmesi gereken satırlar var; hiçbiri kaydedilmedi",
    en: "Some rows need fixing; nothing was saved",
  },
} as const satisfies Record<string, FileRefusal>;

type HistoryCode = keyof typeof REFUSALS;

export class HistoryError extends Error {
  readonly code: HistoryCode;
  /** Further details, for the client. */
  readonly params: object | null;

  constructor(code: HistoryCode, params: object | null = null) {
    super(code);
    this.code = code;
    this.params = params;
  }

  /**
   * Joins the code to its entry in REFUSALS, giving the status and both texts. `params` stays out,
   * so a caller has to send it separately, as the controller does under `data`.
   */
  get refusal(): Refusal & Pick<FileRefusal, "status"> {
    return { code: this.code, ...REFUSALS[this.code] };
  }
}
