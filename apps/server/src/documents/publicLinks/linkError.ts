import { CODE_MAX, CODE_MIN } from "@quorvex/rules/links/answers";
import { CodedError } from "../../platform/codedError.ts";

const CODE_RANGE = `${CODE_MIN}–${CODE_MAX}`;

export const LINK_ERRORS = {
  NO_EMPLOYEE_FACTOR: {
    status: 422,
    message:
      "Çalışanın NI numarası ya da doğum tarihi kayıtlı değil; korumalı bağlantı oluşturulamaz / The employee has neither an NI number nor a date of birth, so a protected link cannot be created",
  },
  FACTOR_REQUIRED: {
    status: 400,
    message:
      "Bağlantı koruması seçilmedi (şirket numarası, UTR ya da kod) / Choose the link's protection (company number, UTR or code)",
  },
  CODE_INVALID: {
    status: 400,
    message: `Erişim kodu ${CODE_RANGE} harf/rakam olmalı / The access code must be ${CODE_RANGE} letters or digits`,
  },
  FACTOR_UNAVAILABLE: {
    status: 422,
    message: "Seçilen bilgi şirket kaydında yok / The chosen detail is not on the company's record",
  },
  SERVER_ERROR: { status: 500, message: "agentId missing" },
} as const;

/** A refusal of the link service. Every caller answers it with its status, code and message. */
export class LinkError extends CodedError {
  declare readonly status: number;

  constructor(code: keyof typeof LINK_ERRORS) {
    super(code, LINK_ERRORS[code].message, LINK_ERRORS[code].status);
  }
}
