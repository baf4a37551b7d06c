import { MAX_ITEMS, MAX_TEXT } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";

/** `type` and `status` are named as in the errors of Express's own parser, so that one error handler reads both. */
const STATUS = {
  "entity.too.large": 413,
  "entity.too.deep": 400,
  "entity.unreadable": 400,
  "text.too.long": 400,
  "list.too.long": 400,
  "charset.unsupported": 415,
  "request.too.slow": 408,
  "server.busy": 503,
} as const;

/** What the caller is told; of any other fault only that the body is invalid. */
export const BODY_REFUSALS: Readonly<Record<string, { status: number; refusal: Refusal }>> = {
  "entity.too.large": {
    status: 413,
    refusal: {
      code: "BODY_TOO_LARGE",
      tr: "Gönderilen veri çok büyük.",
      en: "The data sent is too large.",
    },
  },
  "text.too.long": {
    status: 400,
    refusal: {
      code: "TEXT_TOO_LONG",
      tr: `Bir metin en fazla ${MAX_TEXT.toLocaleString("tr-TR")} karakter olabilir.`,
      en: `A text can have at most ${MAX_TEXT.toLocaleString("en-GB")} characters.`,
    },
  },
  "list.too.long": {
    status: 400,
    refusal: {
      code: "LIST_TOO_LONG",
      tr: `Bir listede en fazla ${MAX_ITEMS.toLocaleString("tr-TR")} satır olabilir.`,
      en: `A list can have at most ${MAX_ITEMS.toLocaleString("en-GB")} rows.`,
    },
  },
  "request.too.slow": {
    status: 408,
    refusal: {
      code: "BODY_TOO_SLOW",
      tr: "Veriler zamanında ulaşmadı, lütfen tekrar deneyin.",
      en: "The data didn't arrive in time, please try again.",
    },
  },
  "server.busy": {
    status: 503,
    refusal: {
      code: "SERVER_BUSY",
      tr: "Sunucu meşgul, lütfen biraz sonra tekrar deneyin.",
      en: "The server is busy, please try again shortly.",
    },
  },
};

/** A body that isn't parsed. */
export class BodyFault extends Error {
  readonly type: keyof typeof STATUS;
  readonly status: number;
  /** The name of the text or list at fault. */
  readonly field: string | undefined;

  constructor(type: keyof typeof STATUS, field?: string) {
    super(type);
    this.type = type;
    this.field = field || undefined;
    this.status = STATUS[type];
  }
}
