/** Why an hours import is refused: the one table of codes, with their status and texts. */
import { CodedError } from "../../platform/codedError.ts";
import { type Refused, refused } from "../../platform/requests/refused.ts";

type Row = readonly [status: number, tr: string, en: string];

const REFUSALS = {
  TIMESHEET_TOO_LARGE: [
    413,
    "Dosya çok büyük (en çok 30 MB)",
    "The file is too large (30 MB at most)",
  ],
  TIMESHEET_TYPE: [
    415,
    "Bu dosya türü okunamıyor — CSV, XLSX ya da JSON yükleyin",
    "This kind of file cannot be read — upload CSV, XLSX or JSON",
  ],
  TIMESHEET_ENCRYPTED: [
    415,
    "Parolalı Excel dosyası okunamıyor — parolayı kaldırıp yeniden kaydedin",
    "A password-protected Excel file cannot be read — remove the password and save it again",
  ],
  TIMESHEET_LIMIT: [
    422,
    "Dosya sınırları aşıyor (satır, sütun, hücre ya da açılmış boyut)",
    "The file is over a limit (rows, columns, a cell or its unpacked size)",
  ],
  TIMESHEET_PARSE: [422, "Dosya okunamadı", "The file could not be read"],
  TIMESHEET_PARSE_TIMEOUT: [422, "Dosyayı okumak çok uzun sürdü", "Reading the file took too long"],
  TIMESHEET_EMPTY: [422, "Dosyada veri satırı yok", "The file has no data rows"],
  TIMESHEET_BUSY: [
    503,
    "Şu anda çok sayıda dosya okunuyor, lütfen biraz sonra tekrar deneyin",
    "Many files are being read at the moment, please try again shortly",
  ],
  TIMESHEET_NO_FILE: [400, "Dosya gönderilmedi", "No file was sent"],
  TIMESHEET_UPLOAD_INVALID: [
    400,
    "Yükleme isteği okunamadı",
    "The upload request could not be read",
  ],
  TIMESHEET_PAYDATE_INVALID: [422, "Ödeme günü geçersiz", "The payment date is not valid"],
  TIMESHEET_FREQ_INVALID: [422, "Ödeme sıklığı geçersiz", "The pay frequency is not valid"],
  TIMESHEET_PERIOD_INVALID: [422, "Çalışma dönemi geçersiz", "The work period is not valid"],
  TIMESHEET_PERIOD_LENGTH: [
    422,
    "Çalışma dönemi ödeme sıklığının bir dönemi kadar olmalı",
    "The work period must be one pay period of the pay frequency long",
  ],
  TIMESHEET_MAPPING_INVALID: [
    422,
    "Sütun eşleştirmesi eksik ya da hatalı",
    "The column mapping is incomplete or wrong",
  ],
  TIMESHEET_MAPPING_NAME: [422, "Eşleştirme adı gerekli", "The mapping needs a name"],
  TIMESHEET_MAPPING_NAME_TAKEN: [
    409,
    "Bu adla bir eşleştirme zaten var",
    "A mapping with this name already exists",
  ],
  TIMESHEET_MAPPING_NOT_FOUND: [404, "Eşleştirme bulunamadı", "Mapping not found"],
  TIMESHEET_IMPORT_NOT_FOUND: [404, "İçe aktarma bulunamadı", "Import not found"],
  TIMESHEET_IMPORT_STATE: [
    409,
    "Bu içe aktarma şu an değiştirilemiyor",
    "This import cannot be changed now",
  ],
} as const satisfies Readonly<Record<string, Row>>;

export type TimesheetCode = keyof typeof REFUSALS;

/** A refusal of the hours import; `params` go to the client, which words its own message with them. */
export class TimesheetError extends Error {
  readonly code: TimesheetCode;
  readonly params: Readonly<Record<string, unknown>>;

  constructor(code: TimesheetCode, params: Readonly<Record<string, unknown>> = {}) {
    super(code);
    this.code = code;
    this.params = params;
  }
}

/** More files are waiting than there is memory for. */
function isBusy(error: unknown): boolean {
  return error instanceof CodedError && error.code === "TOO_MANY_TASKS";
}

/** Null for any other error, which the caller must handle. */
export function refusalOf(error: unknown): Refused | null {
  const known = isBusy(error) ? new TimesheetError("TIMESHEET_BUSY") : error;
  if (!(known instanceof TimesheetError)) return null;
  const { code, params } = known;
  const [status, tr, en] = REFUSALS[code];
  return refused(status, { code, tr, en }, { params });
}
