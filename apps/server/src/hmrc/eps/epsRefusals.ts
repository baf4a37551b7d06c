/** The refusals and the handler wrapper of the EPS endpoints. Clients translate the codes. */
import type { Route } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";
import { withShortFailure } from "../../workforce/employees/shortFailure.ts";
import type { RouteHandler, RouteRequest, RouteResponse } from "../../platform/requests/routes.ts";

/**
 * The two texts are both plain strings, so the compiler won't notice if they are swapped: Turkish
 * comes first, then English.
 */
const refusal = (code: string, tr: string, en: string): Refusal => ({ code, tr, en });

/**
 * The router sends this with status 404 when an epsId isn't a valid record id, before a handler
 * runs.
 */
export const NOT_FOUND = refusal("EPS_NOT_FOUND", "EPS bulunamadı", "EPS not found");
export const CHECK_FAILED = refusal(
  "EPS_CHECK_FAILED",
  "EPS kontrolleri geçmedi",
  "The EPS checks failed",
);
export const INVALID_YEAR = refusal(
  "EPS_TAXYEAR_UNSUPPORTED",
  "Vergi yılı geçersiz",
  "Invalid tax year",
);
export const OPEN_EXISTS = refusal(
  "EPS_OPEN_EXISTS",
  "Bu vergi yılı için tamamlanmamış bir EPS var; önce onu gönderin ya da silin.",
  "There is an unfinished EPS for this tax year; send or delete it first.",
);
/**
 * Shares its code with OPEN_EXISTS, so a client that goes by the code can't tell the two apart;
 * only the texts differ. OPEN_EXISTS must stay above it, since its code is read when the module
 * loads.
 */
export const OTHER_OPEN = refusal(
  OPEN_EXISTS.code,
  "Bu vergi yılı için tamamlanmamış başka bir EPS var; önce onu gönderin ya da silin.",
  "There is another unfinished EPS for this tax year.",
);
export const NOT_EDITABLE = refusal(
  "EPS_NOT_EDITABLE",
  "Bu EPS gönderildi ya da gönderiliyor; yeniden kontrol edilemez.",
  "This EPS has been sent or is being sent.",
);
/**
 * Takes the code of NOT_EDITABLE in the same way: for a client this is one more case of a locked
 * EPS, and renaming that code changes both.
 */
export const BEING_SENT = refusal(
  NOT_EDITABLE.code,
  "Bu EPS şu an gönderiliyor.",
  "This EPS is being sent.",
);
export const ALREADY_ACCEPTED = refusal(
  "EPS_ALREADY_ACCEPTED",
  "Bu EPS zaten HMRC tarafından kabul edildi.",
  "HMRC already accepted this EPS.",
);
export const IN_FLIGHT = refusal(
  "EPS_IN_FLIGHT",
  "Bu EPS HMRC'ye gönderildi; yanıt bekleniyor.",
  "This EPS was sent; waiting for HMRC.",
);
export const NOT_READY = refusal(
  "EPS_NOT_READY",
  "EPS gönderilmeye hazır değil; önce yeniden kontrol edin.",
  "The EPS is not ready; check it again first.",
);
/**
 * The text promises that the EPS is still ready, so it fits only where a failed hand-over to the
 * queue leaves that state in place.
 */
export const QUEUE_DOWN = refusal(
  "EPS_QUEUE_DOWN",
  "Gönderim kuyruğuna ulaşılamadı; EPS hazır bekliyor, tekrar deneyin.",
  "The submission queue is unavailable; the EPS is still ready, try again.",
);
export const NOT_STUCK = refusal("EPS_NOT_STUCK", "Bu EPS takılı değil.", "This EPS is not stuck.");
export const HAS_ACK = refusal(
  "EPS_HAS_ACK",
  "HMRC bu EPS'i aldı (yanıt kimliği var); durum yoklanmalı.",
  "HMRC received this EPS; poll its status.",
);
/**
 * The waiting time is written out in both texts, so a different wait means editing both.
 */
export const TOO_SOON = refusal(
  "EPS_TOO_SOON",
  "Gönderim çok yeni; 10 dakika bekleyin.",
  "Sent too recently; wait 10 minutes.",
);
export const CONFIRM_REQUIRED = refusal(
  "EPS_CONFIRM_REQUIRED",
  "HMRC'nin almadığını onaylayın.",
  "Confirm that HMRC did not receive it.",
);
export const STATE_CHANGED = refusal("EPS_STATE_CHANGED", "Durum değişti.", "The status changed.");
export const BAD_ACTION = refusal("EPS_BAD_ACTION", "Geçersiz eylem", "Invalid action");
export const NOT_DELETABLE = refusal(
  "EPS_NOT_DELETABLE",
  "Gönderilmiş ya da gönderilmekte olan bir EPS silinemez (HMRC'ye yapılan bildirimler saklanır).",
  "An EPS sent or being sent cannot be deleted.",
);

/**
 * Unlike a Refusal, it carries one message with both languages in it.
 */
const FAILURE = {
  success: false,
  code: "SERVER_ERROR",
  message: "Sunucu hatası / Server error",
};

/**
 * Gives the handlers it wraps the same label and the same failure reply. The type R ties the
 * request and the response of answer to one route, so the handler is checked against that route's
 * contract.
 */
export function epsHandler<R extends Route>(
  answer: (req: RouteRequest<R>, res: RouteResponse<R>) => Promise<unknown>,
): RouteHandler<R> {
  return withShortFailure<R>("eps", answer, FAILURE);
}
