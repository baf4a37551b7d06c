import type { Refusal } from "@quorvex/contracts/refusal";

/** `type` and `status` are named as in the errors of Express's own parser, so that one error handler reads both. */
const STATUS = {
  "entity.too.large": 413,
  "entity.too.deep": 400,
  "entity.unreadable": 400,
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

  constructor(type: keyof typeof STATUS) {
    super(type);
    this.type = type;
    this.status = STATUS[type];
  }
}
